using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Game.Cameras;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Presentation.Visibility;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a terrain with its last known owner, the player's rally and the buildings that the player has ordered.</summary>
public sealed class TerrainController : EntityController<TerrainEntity>, IVisibilityDelegate
{
    [Authored] private SpriteRenderer _sprite = null!;
    [Authored] private Sprite[] _sprites = [];
    [Authored] private SpriteRenderer _ring = null!;
    [Authored] private AssetsByPrefix<Sprite> _rings = null!;
    [Authored] private SpriteRenderer _highlight = null!;
    [Authored] private Flag _flag = null!;
    [Authored] private SpriteRenderer _gold = null!;
    [Authored] private Sprite[] _spritesGold = [];
    [Authored] private RallyArrow _rally = null!;

    /// <summary>Sprites that stand on the terrain, such as its flag.</summary>
    [Authored] private SpriteRenderer[] _standing = [];

    private readonly Dictionary<int, SceneObject> _blueprints = [];
    private Vector3 _highlightScale;
    private Team _lastSeenTeam;
    private Team _shownTeam;
    private string? _shownRally;

    /// <summary>
    /// Raised when the player's team conquers the terrain, and also if the terrain helps the team to win or draw after a timeout.
    /// </summary>
    public event Action? OnConquest;

    /// <summary>
    /// Raised when the enemy conquers the terrain, and also if the terrain helps the enemy to win or draw after a timeout. Not raised
    /// if the player does not know that the enemy controls the terrain.
    /// </summary>
    public event Action? OnLost;

    /// <summary>The skin of the map, which can have its own terrain sprites.</summary>
    public MapSkinData Skin
    {
        set
        {
            if (value.TerrainSprites.Count > 0)
                _sprites = [.. value.TerrainSprites];
        }
    }

    /// <summary>
    /// The player's team in the simulation, which is needed to look up the player's rally. Unlike the displayed team, it can be
    /// Visitor.
    /// </summary>
    public Team SimulationTeam { get; set; } = Team.Home;

    /// <summary>
    /// Whether to hide the rally. True from when the player cancels it until the simulation has carried out or rejected the order.
    /// </summary>
    public bool CancelRallyLocal { get; set; }

    /// <summary>Whether the player sees the terrain now.</summary>
    public bool Visible { get; private set; }

    /// <summary>The team that controls the terrain, or that controlled it when the player last saw it.</summary>
    public Team KnownTeam => Visible ? Entity.ControllingTeam : _lastSeenTeam;

    public void UpdateVisibility(bool visible, bool forcedVisibility)
    {
        // At the edge of the fog, a terrain also counts as visible if no cloud covers it.
        visible = visible || FogView.Find(Host)?.Covers(Entity.Position) == false;
        if (visible == Visible)
            return;
        if (Visible)
            _lastSeenTeam = Entity.ControllingTeam;
        Visible = visible;
    }

    /// <summary>Raises <see cref="OnConquest"/> or <see cref="OnLost"/>, depending on the terrain's known owner.</summary>
    public void Conquer()
    {
        if (Entity.ControllingTeam == Team.Home)
            OnConquest?.Invoke();
        else if (KnownTeam == Team.Visitor)
            OnLost?.Invoke();
    }

    /// <summary>Highlights the terrain in the colour of its known owner.</summary>
    /// <param name="time">How long the highlight takes to appear, in seconds.</param>
    /// <param name="intensity">The final size of the highlight, relative to its size in the template.</param>
    public void Highlight(float time, float intensity)
    {
        var color = KnownTeam.Color().WithAlpha(0.8f);
        Host.Tweens.Stop(_highlight);
        Host.Tweens.Stop(_highlight.Object);
        _highlight.Color = color.WithAlpha(0);
        _highlight.Object.LocalScale = Vector3.Zero;
        _highlight.TweenColor(color, time);
        _highlight.Object.TweenScale(_highlightScale * intensity, time);
    }

    public void RemoveHighlight(float time) => _highlight.TweenAlpha(0, time).With(Ease.QuartOut);

    /// <summary>Marks the position of a building that has been ordered.</summary>
    /// <param name="id">The id of the order.</param>
    public void PlaceBlueprint(int id, BuildingData data)
    {
        if (data.Blueprint == null)
            return;
        foreach (var slot in data.StaticOffset is { } offset ? [Entity.PositionWithOffset(offset)] : Entity.FindNextAvailableSlots())
        {
            if (_blueprints.Values.Any(placed => Vector3.DistanceSquared(placed.Position, slot) < 1e-6f))
                continue;
            var blueprint = Host.Instantiate(data.Blueprint, parent: Object);
            blueprint.Position = slot;
            blueprint.GetBelow<BuildingBlueprintController>()?.UpdateSprite(Entity.GetBuildingDirection(slot));
            _blueprints.Add(id, blueprint);
            return;
        }
    }

    public void RemoveBlueprint(int id)
    {
        if (_blueprints.Remove(id, out var blueprint))
            blueprint.Destroy();
    }

    /// <summary>Shows a hidden rally again unless it has ended.</summary>
    public void RestoreRally()
    {
        if (!_rally.Object.ActiveSelf)
            _shownRally = null;
    }

    /// <summary>Whether a point on the ground is on the button that cancels the rally.</summary>
    public bool TouchCancelRally(Vector3 point) => _rally.Touches(point);

    protected override void OnCreated()
    {
        _highlightScale = _highlight.Object.LocalScale;
        _highlight.Color = Color.Clear;
    }

    protected override void OnStarted()
    {
        Object.Position = Entity.Position;
        _sprite.Sprite = _sprites[Entity.Id % _sprites.Length];
        _gold.Sprite = _spritesGold[Entity.Id % _spritesGold.Length];
        _gold.Object.ActiveSelf = Entity.HasResource(ResourceType.Gold);
        ShowOwner();
        Entity.OnConquer.Action += Conquer;
    }

    protected override void OnFrame()
    {
        ShowOwner();
        _flag.Team = HasVisibleTowers() ? Team.None : KnownTeam;
        FadeStandingSprites();
        ShowRally();
    }

    private void ShowRally()
    {
        if (CancelRallyLocal)
        {
            _rally.Hide();
            return;
        }
        var rally = Entity.RallyTo(SimulationTeam);
        if (rally == _shownRally)
            return;
        _shownRally = rally;
        _rally.Hide();
        foreach (var other in Entity.State.Get<TerrainEntity>())
        {
            if (other.NodeId == rally)
                _rally.Show(other.Position - Entity.Position);
        }
    }

    /// <summary>
    /// Fades out the flag and the gold when clouds move over the terrain, because these sprites are drawn above the clouds.
    /// </summary>
    private void FadeStandingSprites()
    {
        var cover = Entity.VisibleBy(Team.Home) ? 0 : FogView.Find(Host)?.CoverAt(Entity.Position) ?? 0;
        foreach (var sprite in _standing)
            sprite.Color = Color.White.WithAlpha(1 - cover);
    }

    private void ShowOwner()
    {
        if (_shownTeam == KnownTeam && _ring.Enabled)
            return;
        _shownTeam = KnownTeam;
        _ring.Enabled = _shownTeam != Team.None;
        if (_ring.Enabled)
            _ring.Sprite = _rings[_shownTeam.GetSpriteName()];
    }

    private bool HasVisibleTowers()
    {
        foreach (var tower in Entity.State.Get<TowerEntity>())
        {
            if (tower.VisibleBy(Team.Home) && Entity.Contains(tower))
                return true;
        }
        return false;
    }
}
