using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Utils;

/// <summary>A map in a list from which the player selects one.</summary>
public sealed class MapSelector : Element
{
    [Authored]
    private Toggle _toggle = null!;

    [Authored]
    private Text _nameLabel = null!;

    private MapData _map = null!;

    public event Action<MapSelector>? OnSelect;

    public MapData Map
    {
        get => _map;
        set
        {
            _map = value;
            _nameLabel.Content = string.IsNullOrEmpty(value.Title) ? value.Key : value.Title;
        }
    }

    public bool Selected
    {
        get => _toggle.IsOn;
        set => _toggle.IsOn = value;
    }

    /// <summary>Called when the map is selected or deselected.</summary>
    public void OnSelected(bool on)
    {
        // The selected map cannot be tapped, because that would deselect it.
        _toggle.Interactable = !on;
        if (on)
            OnSelect?.Invoke(this);
    }
}
