using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Timer = Taloran.Client.Game.View.Timer;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a barracks and the progress of its troops' training.</summary>
public sealed class BarrackController : EntityController<BarrackEntity>
{
    // How far the life bar and the timer are moved sideways, away from the direction that the building faces.
    private const float CanvasShift = 0.2f;

    [Authored] private TeamSprite _sprite = null!;
    [Authored] private SceneObject _canvas = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private Timer _timer = null!;

    public event Action? OnAppear;

    public event Action? OnSpawn;

    /// <summary>Raised when enemies destroy the barracks.</summary>
    public event Action? OnDestroy;

    /// <summary>Raised when the barracks disappears because its troops are ready.</summary>
    public event Action? OnFinish;

    public event Action? OnHit;

    protected override void OnStarted()
    {
        _sprite.Show(Entity.Team, Entity.Direction.GetSpriteName());
        _canvas.LocalPosition += new Vector3(Entity.Direction == BuildingDirection.Right ? -CanvasShift : CanvasShift, 0, 0);
        Object.Position = Entity.Position with { Y = 0 };
        _timer.SetUp(Entity.Team);
        _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
        if (Entity.Starting)
            OnAppear?.Invoke();
        Entity.OnSpawn.Action += Spawn;
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnWillDestroy.Action += Destroy;
    }

    protected override void OnFrame()
    {
        if (Entity.Starting)
            return;
        _lifeBar.Set(Entity.HealthRatio());
        _timer.SetTime(Entity.SpawnRatio());
    }

    private void Spawn()
    {
        if (Entity.VisibleBy(Team.Home))
            SceneAudio.Instance.PlayTroopSpawn();
        OnSpawn?.Invoke();
    }

    private void Destroy()
    {
        _canvas.ActiveSelf = false;
        (Entity.Dead() ? OnDestroy : OnFinish)?.Invoke();
        Enabled = false;
    }
}
