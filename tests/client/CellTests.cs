using Engine.Content;
using Engine.Interface;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class CellTests : IDisposable, ICellCollectionDelegate
{
    private readonly TestGame _game = new();
    private readonly ScrollableCellGrid _grid;
    private readonly CellCollectionController _cells;
    private int _updates;

    public CellTests()
    {
        _game.Run(0.1);
        var list = _game.Host.Instantiate(TestGame.Library.Template("ScrollList"), parent: _game.AddPage());
        list.Rectangle!.Stretch();
        _grid = list.Get<ScrollableCellGrid>()!;
        _cells = new CellCollectionController(7, this, _grid);
    }

    bool ICellCollectionDelegate.CanSelectCell(int tag) => tag == 7;

    void ICellCollectionDelegate.OnCellsUpdated(int tag) => _updates++;

    [Fact]
    public void List_cells_are_animated_only_the_first_time_the_list_is_filled()
    {
        _cells.Reset(Items("a", "b", "c"), Create, CellTransition.Translate);
        _game.Run(0.01);
        Assert.All(_grid.CellViews, cell => Assert.True(cell.Get<CanvasGroup>()!.Alpha < 0.7f));
        _game.Run(0.3);
        Assert.Equal([true, false, false], _grid.CellViews.Select(cell => cell.Get<CanvasGroup>()!.Alpha == 1));
        _game.Run(0.1);
        Assert.Single(_grid.CellViews.Select(cell => cell.Object.Position.X).Distinct());

        _cells.Reset(Items("d", "e"), Create, CellTransition.Scale);
        _game.Run(0.01);
        Assert.Equal(["d", "e"], _grid.Content.Children.Select(cell => cell.Name));
        Assert.All(_grid.CellViews, cell => Assert.Equal(1, cell.Object.LocalScale.X));
    }

    [Fact]
    public void Last_cells_of_a_long_list_appear_within_a_second()
    {
        _cells.Reset(Items([.. Enumerable.Range(1, 100).Select(i => $"{i}")]), Create, CellTransition.Scale);

        _game.Run(1);

        Assert.All(_grid.CellViews, cell => Assert.Equal((1, 1), (cell.Get<CanvasGroup>()!.Alpha, cell.Object.LocalScale.X)));
    }

    [Fact]
    public void Clicks_select_several_list_cells_unless_only_one_is_allowed()
    {
        _cells.Reset(Items("a", "b", "c"), Create, CellTransition.None);
        _game.Run(0.1);

        _game.Tap("a");
        _game.Tap("c");
        Assert.Equal("a c", Selected());
        _game.Tap("a");
        Assert.Equal("c", Selected());
        _cells.SetSingleSelection(true);
        _updates = 0;
        _game.Tap("b");
        Assert.Equal(("b", 2), (Selected(), _updates));

        string Selected() => string.Join(" ", _cells.SelectedCells.Select(cell => cell.ItemId));
    }

    [Fact]
    public void Reused_list_cells_show_the_new_items()
    {
        var shown = new string[2];

        _cells.SetupDynamic(2, Items("a"), CreateReusable);
        Assert.Equal("a", string.Concat(shown));
        _cells.SetupDynamic(2, Items("b", "c", "d"), CreateReusable);
        Assert.Equal("bc", string.Concat(shown));
        _cells.SetupDynamic(2, Items("e"), CreateReusable);

        Assert.Equal([true, false], _grid.CellViews.Select(cell => cell.Object.Active));

        CellView CreateReusable(int index)
        {
            var cell = Create(new CellContext(index, "cell"));
            cell.UpdatedByIndex += item => shown[index] = item.ItemId;
            return cell;
        }
    }

    public void Dispose() => _game.Dispose();

    private static Cell[] Items(params string[] keys) => [.. keys.Select(key => new Cell { ItemId = key })];

    private CellView Create(CellContext context)
    {
        var row = _game.Host.Instantiate(TestGame.Library.Template("Row"), parent: _grid.Content);
        row.Name = context.ItemId;
        var cell = row.Add<CellView>();
        cell.SetupInput(context.Index, _cells.OnCellClick);
        return cell;
    }
}
