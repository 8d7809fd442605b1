using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows on the ground how far something of the player's side sees.</summary>
public sealed class FieldOfViewController : EntityController<IHasFieldOfView>
{
    [Authored] private SpriteRenderer _fieldOfView = null!;

    /// <summary>How much larger than the sight itself the disc is.</summary>
    [Authored(Optional = true)] private float _scaleFactor = 1;

    protected override void OnCreated() => _fieldOfView.Object.ActiveSelf = false;

    protected override void OnStarted() => _fieldOfView.Object.LocalScale *= _scaleFactor * Entity.FieldOfView / (_fieldOfView.Sprite!.Size.X / 2);

    protected override void OnFrame() => _fieldOfView.Object.ActiveSelf = Entity.Team == Team.Home;
}
