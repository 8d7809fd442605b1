using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Tweens;
using Taloran.Client.Game.Cameras;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a castle, which looks more damaged as it loses health.</summary>
public sealed class CastleController : EntityController<CastleEntity>
{
    private const float HighlightTime = 0.5f;

    [Authored] private TeamSprite _sprite = null!;
    [Authored] private Flag _flag = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private TierSign _tierCastleImage = null!;

    /// <summary>Shows the new tier in the centre of the field.</summary>
    [Authored] private TierSign _tierUpgradeImage = null!;

    /// <summary>Particles that fly from the castle to the centre of the field.</summary>
    [Authored] private ParticleSystem _tierUpgradePathParticles = null!;

    public event Action? OnDestroy;

    public event Action? OnHit;

    public event Action? OnCollectedGold;

    public event Action? OnTierUpgrade;

    public MapSkinData Skin
    {
        set => _sprite.Skin = value;
    }

    public Vector3 LifeBarPosition => _lifeBar.Object.Position;

    /// <summary>How damaged the castle looks, from 0 for intact to 2. -1 until the castle is first shown.</summary>
    public int Damage { get; private set; } = -1;

    protected override void OnStarted()
    {
        Object.Position = Entity.Position with { Y = 0 };
        _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
        _flag.Team = Entity.Team;
        var middle = Utils.WorldFromNormalizedPositionFromCenter(Vector2.Zero);
        _tierUpgradeImage.Object.Position = middle;
        _tierUpgradePathParticles.Velocity = (middle - Object.Position) / _tierUpgradePathParticles.Life.Y;
        ShowHealth();
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnWillDestroy.Action += Destroy;
    }

    protected override void OnFrame()
    {
        ShowHealth();
        // Does not wait for OnWillDestroy, because the battle can end before that.
        if (Entity.Dead())
            Destroy();
    }

    /// <summary>Shows that the castle has earned gold.</summary>
    public void RunCollectionAnimation() => OnCollectedGold?.Invoke();

    /// <summary>Shows which tier the castle's team has reached. Both players see this.</summary>
    public void RunTierUpgradeAnimation(Tier tier)
    {
        _tierCastleImage.Show(Entity.Team, tier);
        _tierUpgradeImage.Show(Entity.Team, tier);
        _tierUpgradePathParticles.Play();
        OnTierUpgrade?.Invoke();
    }

    /// <summary>Makes the castle swell repeatedly until <see cref="RemoveHighlight"/>.</summary>
    public void Highlight() => _sprite.Object.TweenScale(new Vector3(1.15f), HighlightTime).RepeatForever(backAndForth: true);

    public void RemoveHighlight()
    {
        Host.Tweens.Stop(_sprite.Object);
        _sprite.Object.TweenScale(Vector3.One, HighlightTime);
    }

    /// <summary>Shows the fall of the castle. This also happens when its team gives up.</summary>
    public void Destroy()
    {
        if (!Enabled)
            return;
        SceneAudio.Instance.PlayCastleExplosion();
        LightingCamera.Find(Host)?.Shake();
        _lifeBar.Hide();
        ShowDamage(CastleSprites.MaxDamage);
        OnDestroy?.Invoke();
        Enabled = false;
    }

    private void ShowHealth()
    {
        _lifeBar.Set(Entity.HealthRatio());
        ShowDamage(Entity.GetDamage());
    }

    private void ShowDamage(int damage)
    {
        if (damage == Damage)
            return;
        Damage = damage;
        _sprite.Show(Entity.Team, $"{CastleSprites.GetDirectionName(Entity.Team)}_{damage}");
        _flag.Object.ActiveSelf = damage < CastleSprites.MaxDamage;
    }
}

internal static class CastleSprites
{
    /// <summary>The damage of a castle that is almost destroyed or has fallen.</summary>
    public const int MaxDamage = 2;

    /// <summary>Returns the direction that a team's castle faces: towards the centre of the field.</summary>
    public static string GetDirectionName(Team team) => team == Team.Visitor ? "left" : "right";

    /// <summary>Returns 0 for an intact castle, 1 for a damaged one, and 2 for one that is almost destroyed.</summary>
    public static int GetDamage(this IDamageable castle) => castle.HealthRatio() switch
    {
        > 0.66f => 0,
        > 0.33f => 1,
        _ => MaxDamage,
    };
}
