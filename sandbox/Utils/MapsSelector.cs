using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Utils;

/// <summary>A list from which the player selects a map.</summary>
public sealed class MapsSelector : Element
{
    private readonly List<MapSelector> _mapSelectors = [];

    [Authored]
    private Template _rowTemplate = null!;

    /// <summary>Raised with the key of the selected map.</summary>
    public event Action<string>? OnChanged;

    /// <summary>Selects a map. An unknown key selects the first one.</summary>
    public string Key
    {
        set => (_mapSelectors.Find(row => row.Map.Key == value) ?? _mapSelectors[0]).Selected = true;
    }

    /// <summary>Creates the rows. Call this once.</summary>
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
