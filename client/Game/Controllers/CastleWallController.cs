/*
 * Polls the CastleController of the wall's own team each frame and changes the sprite only when
 * the damage stage differs. Hits, shots and destruction come from entity events instead. OnStarted
 * subscribes to these, and the handlers raise this class's own events.
 */
using Engine.Content;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows the wall in front of a castle. The wall looks as damaged as the castle.</summary>
public sealed class CastleWallController : EntityController<CastleWallEntity>
{
    [Authored] private TeamSprite _sprite = null!;

    /// <summary>
    /// The stage shown last. It starts at -1, which no shown castle has, so the first stage found
    /// is drawn.
    /// </summary>
    private int _damage = -1;

    public event Action? OnDestroy;

    public event Action? OnHit;

    /// <summary>Raised with the target when the wall shoots.</summary>
    public event Action<IPositionable>? OnShoot;

    public MapSkinData Skin
    {
        set => _sprite.Skin = value;
    }

    protected override void OnStarted()
    {
        Object.Position = Entity.Position with { Y = 0 };
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnShoot.Action += Shoot;
        Entity.OnWillDestroy.Action += Destroy;
    }

    protected override void OnFrame()
    {
        // Damage is -1 until the castle is first shown, so the wall waits rather than ask for a
        // sprite such as "right_-1".
        if (Entity.State.FindCastle(Entity.Team)?.GetComponent<CastleController>() is not { Damage: >= 0 } castle || castle.Damage == _damage)
            return;
        _damage = castle.Damage;
        _sprite.Show(Entity.Team, $"{CastleSprites.GetDirectionName(Entity.Team)}_{_damage}");
    }

    private void Shoot(uint target)
    {
        // The entity event carries only an id, so nothing is raised if the lookup finds no target.
        if (Entity.State.Get<IPositionable>(target) is { } attacked)
            OnShoot?.Invoke(attacked);
    }

    private void Destroy()
    {
        SceneAudio.Instance.PlayCastleExplosion();
        OnDestroy?.Invoke();
        Enabled = false;
    }
}
