using Engine.Content;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Timer = Taloran.Client.Game.View.Timer;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a mine and its income. The mine grows and shrinks with the number of its workers.</summary>
public sealed class CollectorController : EntityController<CollectorEntity>
{
    [Authored] private TeamSprite _sprite = null!;
    [Authored] private WorkerBar _workerBar = null!;

    /// <summary>Only shown for mines with a single level. For mines with several levels, the number of workers shows the health.</summary>
    [Authored] private LifeBar _lifeBar = null!;

    /// <summary>Only shown for mines that will run out. Counts down to their next income.</summary>
    [Authored] private Timer _timer = null!;

    private int _level;

    public event Action? OnAppear;

    public event Action? OnDestroy;

    public event Action? OnHit;

    public event Action? OnUpgrade;

    public event Action? OnDowngrade;

    public event Action? OnCollect;

    protected override void OnStarted()
    {
        Object.Position = Entity.Position with { Y = 0 };
        _workerBar.SetUp(Entity.Team);
        _timer.SetUp(Entity.Team);
        (_workerBar.Object.ActiveSelf, _lifeBar.Object.ActiveSelf) = (Entity.Upgradable(), false);
        if (!Entity.Upgradable())
            _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
        ShowLevel();
        UpdateTimer();
        if (Entity.Starting)
            OnAppear?.Invoke();
        Entity.OnCollect.Action += _ => Collect();
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnWillDestroy.Action += Destroy;
    }

    protected override void OnFrame()
    {
        UpdateTimer();
        if (!Entity.Upgradable())
            _lifeBar.Set(Entity.HealthRatio());
        var previous = _level;
        // A destroyed mine keeps the look of its last level.
        if (Entity.CurrentLevel == previous || Entity.Dead())
            return;
        ShowLevel();
        (_level > previous ? OnUpgrade : OnDowngrade)?.Invoke();
    }

    private void UpdateTimer()
    {
        var remaining = Entity.HasLimitedCollection() ? (int)MathF.Ceiling(Entity.CollectionDuration - Entity.CollectionTime) : 0;
        _timer.Object.ActiveSelf = remaining > 0;
        _timer.SetTime(Entity.CollectionRatio());
        _timer.SetAmount(remaining);
    }

    private void ShowLevel()
    {
        _level = Entity.CurrentLevel;
        _workerBar.Set(_level);
        _sprite.ShowLevel(Entity.Team, Entity.Direction.GetSpriteName(), _level);
    }

    private void Collect()
    {
        if (Entity.VisibleBy(Team.Home))
            SceneAudio.Instance.PlayGoldCollected();
        OnCollect?.Invoke();
    }

    private void Destroy()
    {
        _workerBar.Object.ActiveSelf = _lifeBar.Object.ActiveSelf = _timer.Object.ActiveSelf = false;
        OnDestroy?.Invoke();
        Enabled = false;
    }
}
