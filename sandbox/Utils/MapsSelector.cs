using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Utils;

/// <summary>Lets the player choose one of the maps.</summary>
public sealed class MapsSelector : Element
{
    private readonly List<MapSelector> _mapSelectors = [];

    [Authored]
    private Template _rowTemplate = null!;

    /// <summary>Raised with the key of the map that is chosen.</summary>
    public event Action<string>? OnChanged;

    /// <summary>Chooses a map; an unknown key chooses the first.</summary>
    public string Key
    {
        set => (_mapSelectors.Find(row => row.Map.Key == value) ?? _mapSelectors[0]).Selected = true;
    }

    /// <summary>Makes the rows; call it once.</summary>
    public void Setup(IEnumerable<MapData> maps)
    {
        foreach (var map in maps)
        {
            var row = Host.Instantiate(_rowTemplate, parent: Object).Get<MapSelector>()!;
            row.Map = map;
            row.OnSelect += Select;
            _mapSelectors.Add(row);
        }
    }

    private void Select(MapSelector chosen)
    {
        foreach (var row in _mapSelectors)
        {
            if (row != chosen)
                row.Selected = false;
        }
        OnChanged?.Invoke(chosen.Map.Key);
    }
}
