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

/// <summary>Shows a castle, more battered the less health it has.</summary>
public sealed class CastleController : EntityController<CastleEntity>
{
    private const float HighlightTime = 0.5f;

    [Authored] private TeamSprite _sprite = null!;
    [Authored] private Flag _flag = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private TierSign _tierCastleImage = null!;

    /// <summary>In the middle of the field.</summary>
    [Authored] private TierSign _tierUpgradeImage = null!;

    /// <summary>What flies from the castle to the middle.</summary>
    [Authored] private ParticleSystem _tierUpgradePathParticles = null!;

    public event Action? OnDestroy;

    public event Action? OnHit;

    public event Action? OnCollectedGold;

    public event Action? OnTierUpgrade;

    /// <summary>The look of the field on which the castle stands.</summary>
    public MapSkinData Skin
    {
        set => _sprite.Skin = value;
    }

    /// <summary>Where its health is shown.</summary>
    public Vector3 LifeBarPosition => _lifeBar.Object.Position;

    /// <summary>How battered the castle is seen, from 0 for whole to 2.</summary>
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
        // The battle may end before the castle itself is destroyed.
        if (Entity.Dead())
            Destroy();
    }

    /// <summary>Shows that the castle has earned gold.</summary>
    public void RunCollectionAnimation() => OnCollectedGold?.Invoke();

    /// <summary>Shows to both sides which tier the castle's side has reached.</summary>
    public void RunTierUpgradeAnimation(Tier tier)
    {
        _tierCastleImage.Show(Entity.Team, tier);
        _tierUpgradeImage.Show(Entity.Team, tier);
        _tierUpgradePathParticles.Play();
        OnTierUpgrade?.Invoke();
    }

    /// <summary>Lets the castle swell again and again, until that is removed.</summary>
    public void Highlight() => _sprite.Object.TweenScale(new Vector3(1.15f), HighlightTime).RepeatForever(backAndForth: true);

    public void RemoveHighlight()
    {
        Host.Tweens.Stop(_sprite.Object);
        _sprite.Object.TweenScale(Vector3.One, HighlightTime);
    }

    /// <summary>Lets the castle fall, also when its side gives up.</summary>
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
    /// <summary>The damage of a castle that is nearly lost, or has fallen.</summary>
    public const int MaxDamage = 2;

    /// <summary>The side to which castles look: the middle of the field.</summary>
    public static string GetDirectionName(Team team) => team == Team.Visitor ? "left" : "right";

    /// <summary>0 while it is whole, 1 when it is battered, 2 when it is nearly lost.</summary>
    public static int GetDamage(this IDamageable castle) => castle.HealthRatio() switch
    {
        > 0.66f => 0,
        > 0.33f => 1,
        _ => MaxDamage,
    };
}
