namespace Taloran.Client.Views.Common;

/// <summary>An item of a list.</summary>
public sealed class Cell
{
    public int Index { get; set; }

    public bool Selected { get; set; }

    /// <summary>Identifies the item for the screen that shows the list.</summary>
    public string ItemId { get; set; } = "";
}

/// <summary>What a screen needs to know to create the view of a list item.</summary>
public readonly record struct CellContext(int Index, string ItemId);

/// <summary>How the cells of a list appear.</summary>
public enum CellTransition
{
    None = 0,
    Scale = 1,
    FadeIn = 2,
    Translate = 3,
}

/// <summary>Decides whether the cells of a list can be selected. The tag identifies the list.</summary>
public interface ICellCollectionDelegate
{
    bool CanSelectCell(int tag);

    /// <summary>Called by <see cref="CellCollectionController.Reset"/> and when the selection has changed.</summary>
    void OnCellsUpdated(int tag);
}
