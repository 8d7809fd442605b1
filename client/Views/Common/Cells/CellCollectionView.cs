using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Contains the views of a list's cells.</summary>
public abstract class CellCollectionView : Element
{
    public CellView[] CellViews { get; set; } = [];

    public int Count => CellViews.Length;

    public CellView Cell(int index) => CellViews[index];

    public abstract void ResetCellViews(CellView[] cellViews);

    public abstract void ClearCellViews();
}
