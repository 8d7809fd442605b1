using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Store;

/// <summary>A part of the store: its goods, and how long they are there.</summary>
public sealed class StoreSectionView : Element
{
    [Authored]
    private SceneObject _heading = null!;

    [Authored]
    private TimeRemainingPanel _timeLeft = null!;

    [Authored]
    private ScrollableCellGrid _goods = null!;

    private CellCollectionController? _cells;

    /// <summary>The object below which its goods are made.</summary>
    public SceneObject Content => _goods.Content;

    public bool HasHeading
    {
        set => _heading.ActiveSelf = value;
    }

    /// <summary>Shows other goods; without any the section is not there.</summary>
    /// <param name="create">Makes the cell with a number.</param>
    public void Show(int count, Func<int, CellView> create)
    {
        Object.ActiveSelf = count > 0;
        _cells ??= new CellCollectionController(-1, null, _goods);
        _cells.Reset([.. Enumerable.Range(0, count).Select(static _ => new Cell())], context => create(context.Index), CellTransition.Scale);
    }

    /// <summary>Counts down to the end of an offer; the last of all times is none.</summary>
    public void SetupExpiration(DateTime expiresAt)
    {
        if (expiresAt == DateTime.MaxValue)
            _timeLeft.Object.ActiveSelf = false;
        else
            _timeLeft.SetupWithExpirationTime(expiresAt, null);
    }
}
