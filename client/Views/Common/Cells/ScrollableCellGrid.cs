using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>A list whose cells are children of one object, which a scroll area moves.</summary>
public sealed class ScrollableCellGrid : CellCollectionView
{
    /// <summary>The parent for the cells that screens create.</summary>
    [Authored]
    public SceneObject Content { get; private set; } = null!;

    public override void ResetCellViews(CellView[] cellViews) => CellViews = cellViews;

    public override void ClearCellViews()
    {
        foreach (var cell in Content.Children)
        {
            // The cell is only destroyed at the end of the frame. Until then, it would take up space in the layout.
            cell.ActiveSelf = false;
            cell.Destroy();
        }
    }

    public void AddToGrid(SceneObject cell) => cell.SetParent(Content, keepWorldPosition: true);
}
