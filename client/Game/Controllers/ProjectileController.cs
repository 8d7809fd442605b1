using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a bolt, which flies low and pierces all enemies in its path.</summary>
public sealed class ProjectileController : EntityController<ProjectileEntity>
{
    // The bolt is hidden within this distance of its start and its end, in world units. Its entity exists before and after the flight.
    private const float RestDistance = 0.01f;

    [Authored] private SceneObject _body = null!;
    [Authored] private SceneObject _shadow = null!;

    private Vector3 _start;

    /// <summary>Raised when the bolt reaches its maximum range.</summary>
    public event Action? OnLand;

    protected override void OnStarted()
    {
        _start = Entity.Position;
        Show();
    }

    protected override void OnFrame()
    {
        if (!Entity.Starting)
            Show();
    }

    private void Show()
    {
        Object.Position = Entity.Position with { Y = 0 };
        var distance = Vector3.Distance(Entity.Position, _start);
        var landed = distance > Entity.MaxDistance - RestDistance;
        if (landed && _body.ActiveSelf)
            OnLand?.Invoke();
        _body.ActiveSelf = _shadow.ActiveSelf = distance > RestDistance && !landed;
        _body.LocalRotation = FieldProjection.CreateRotation(FieldProjection.GetAngle(Entity.Direction with { Y = 0 }));
    }
}
