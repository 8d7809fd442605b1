using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.Cameras;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Client.Game.View;

/// <summary>Gives the battlefield the ground and the skin of a map.</summary>
public sealed class FieldSkin : Component, IPresentationField
{
    [Authored] private SpriteRenderer _ground = null!;
    [Authored] private SpriteRenderer _sea = null!;
    [Authored] private SpriteRenderer[] _woods = [];
    [Authored] private FogView _fog = null!;

    public void Show(MapData map)
    {
        _ground.Sprite = map.Ground;
        _sea.Color = map.Skin.Water;
        foreach (var woods in _woods)
            woods.Sprite = map.Skin.GetVariant(woods.Sprite!);
        _fog.Skin = map.Skin;
        if (map.Skin.VisualPrefab is { } weather)
            Host.Instantiate(weather, parent: Object);
    }
}
