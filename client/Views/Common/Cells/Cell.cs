namespace Taloran.Client.Views.Common;

/// <summary>An item of a list, whatever shows it.</summary>
public sealed class Cell
{
    /// <summary>The place in the list.</summary>
    public int Index { get; set; }

    public bool Selected { get; set; }

    /// <summary>The key by which the screen knows what the item stands for.</summary>
    public string ItemId { get; set; } = "";
}

/// <summary>What a screen learns about an item for which it shall make a view.</summary>
public readonly record struct CellContext(int Index, string ItemId);

/// <summary>How the cells of a list come in.</summary>
public enum CellTransition
{
    None = 0,
    Scale = 1,
    FadeIn = 2,
    Translate = 3,
}

/// <summary>Has a say in the selection of cells. The tag tells lists apart.</summary>
public interface ICellCollectionDelegate
{
    bool CanSelectCell(int tag);

    /// <summary>The cells or their selection changed.</summary>
    void OnCellsUpdated(int tag);
}
