using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Holds the views of a list.</summary>
public abstract class CellCollectionView : Element
{
    public CellView[] CellViews { get; set; } = [];

    public int Count => CellViews.Length;

    public CellView Cell(int index) => CellViews[index];

    public abstract void ResetCellViews(CellView[] cellViews);

    /// <summary>Takes all views away.</summary>
    public abstract void ClearCellViews();
}
