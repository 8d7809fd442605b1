using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a building that has been ordered, facing the way it will be built.</summary>
public sealed class BuildingBlueprintController : Component
{
    [Authored] private SpriteRenderer _spriteRenderer = null!;
    [Authored] private Sprite _spriteLeft = null!;
    [Authored] private Sprite _spriteRight = null!;

    public void UpdateSprite(BuildingDirection direction) => _spriteRenderer.Sprite = direction == BuildingDirection.Left ? _spriteLeft : _spriteRight;
}
