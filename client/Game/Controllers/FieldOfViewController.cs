using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows on the ground how far a troop or building of the player's team sees.</summary>
public sealed class FieldOfViewController : EntityController<IHasFieldOfView>
{
    [Authored] private SpriteRenderer _fieldOfView = null!;

    /// <summary>The disc's radius as a multiple of the field of view.</summary>
    [Authored(Optional = true)] private float _scaleFactor = 1;

    protected override void OnCreated() => _fieldOfView.Object.ActiveSelf = false;

    protected override void OnStarted() => _fieldOfView.Object.LocalScale *= _scaleFactor * Entity.FieldOfView / (_fieldOfView.Sprite!.Size.X / 2);

    protected override void OnFrame() => _fieldOfView.Object.ActiveSelf = Entity.Team == Team.Home;
}
