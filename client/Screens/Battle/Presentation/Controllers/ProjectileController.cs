using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a shot that flies low and pierces all in its way.</summary>
public sealed class ProjectileController : EntityController<ProjectileEntity>
{
    [Authored] private SceneObject _body = null!;

    protected override void OnStarted() => Show();

    protected override void OnFrame()
    {
        if (!Entity.Starting)
            Show();
    }

    private void Show()
    {
        Object.Position = Entity.Position with { Y = 0 };
        _body.LocalRotation = FieldView.Turn(FieldView.AngleOf(Entity.Direction with { Y = 0 }));
    }
}
