using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>A list whose cells lie below one object, which a scroll area moves.</summary>
public sealed class ScrollableCellGrid : CellCollectionView
{
    /// <summary>The object below which screens make the cells.</summary>
    [Authored]
    public SceneObject Content { get; private set; } = null!;

    public override void ResetCellViews(CellView[] cellViews) => CellViews = cellViews;

    public override void ClearCellViews()
    {
        foreach (var cell in Content.Children)
        {
            // Hidden at once: it is only destroyed at the end of the frame, and would take room in the layout until then.
            cell.ActiveSelf = false;
            cell.Destroy();
        }
    }

    public void AddToGrid(SceneObject cell) => cell.SetParent(Content, keepWorldPosition: true);
}
