using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Input;

/// <summary>The radial build menu of one terrain, whose cards always show what is possible right now.</summary>
public sealed class TerrainMandala : Element
{
    private const float HighlightTime = 0.3f;
    private const float HighlightIntensity = 1.2f;

    // How far from its terrain's middle the pointer ends, in world units.
    private const float PointerGap = 0.35f;

    // What stays in sight around places of the field, in world units to the right and upwards: a castle's life, the troops on a
    // terrain, what the menu's own terrain shows, and the middle of each other one, where players tap.
    private static readonly Box Life = new(new Vector2(-1.1f, -0.3f), new Vector2(1.1f, 0.3f));
    private static readonly Box Troops = new(new Vector2(-1.5f, -0.9f), new Vector2(1.5f, 1.7f));
    private static readonly Box Own = new(new Vector2(-1.2f, -0.6f), new Vector2(1.2f, 0.75f));
    private static readonly Box Middle = new(new Vector2(-0.2f), new Vector2(0.2f));

    private readonly List<TerrainMandalaCard> _cards = [];

    [Authored]
    private Template _cardTemplate = null!;

    [Authored]
    private CanvasGroup _group = null!;

    [Authored]
    private Rectangle _pointer = null!;

    private Team _localTeam;
    private Vector2 _window;
    private CardRing _ring = null!;
    private IActionValidator _validator = null!;

    /// <summary>Raised when the player chose to build.</summary>
    public event Action<TerrainController, BuildingData>? OnBuild;

    /// <summary>Raised when the player chose to upgrade a building.</summary>
    public event Action<IUpgradable>? OnUpgrade;

    public TerrainController Terrain { get; private set; } = null!;

    public IReadOnlyList<TerrainMandalaCard> Cards => _cards;

    /// <summary>Whether the menu is seen, if only while it closes.</summary>
    public bool Opened => Object.ActiveSelf;

    /// <summary>Says who builds and by which rules.</summary>
    public void Bind(Team localTeam, IActionValidator validator) => (_localTeam, _validator) = (localTeam, validator);

    /// <summary>Makes the cards; call it once.</summary>
    public void Setup(TerrainController terrain, IEnumerable<BuildingCardData> buildings)
    {
        Terrain = terrain;
        foreach (var building in buildings.OrderBy(static building => building.Order))
        {
            var card = Host.Instantiate(_cardTemplate, parent: Object).Get<TerrainMandalaCard>()!;
            card.CardData = building;
            card.OnClick += Clicked;
            _cards.Add(card);
        }
        _ring = new CardRing(_cards.Count, _cards[0].Rectangle.Size);
        foreach (var (card, place) in _cards.Zip(_ring.Places))
            card.Rectangle.Offset = place;
    }

    public void Show()
    {
        StopTweens();
        Object.ActiveSelf = true;
        Place();
        Refresh();
        Terrain.Highlight(HighlightTime, HighlightIntensity);
        SceneAudio.Instance.PlayShowPopup();
        _group.Alpha = 0;
        _group.Interactable = _group.BlocksHits = true;
        Object.LocalScale = Vector3.Zero;
        Object.TweenScale(Vector3.One, 0.3f).With(Ease.ExpoOut);
        _group.TweenAlpha(1, 0.5f);
    }

    public void Dismiss()
    {
        StopTweens();
        // Ignores further taps: a second one would build twice, and others are meant for what lies below.
        _group.Interactable = _group.BlocksHits = false;
        Terrain.RemoveHighlight(HighlightTime);
        _group.TweenAlpha(0, 0.4f);
        Object.TweenScale(Vector3.Zero, 0.15f).With(Ease.ExpoIn).Then(Hide);
    }

    public void Hide()
    {
        StopTweens();
        Object.ActiveSelf = false;
        SceneAudio.Instance.PlayClosePopup();
        _group.Alpha = 0;
    }

    protected override void OnFrame()
    {
        if (Host.Display.Size != _window)
            Place();
        Refresh();
    }

    private void Place()
    {
        _window = Host.Display.Size;
        var (camera, scale) = (MainCamera.Find(), Host.Display.Scale);
        var unit = camera.Scale / scale;
        var area = Object.Parent!.Rectangle!.Bounds;
        var own = Around(Terrain.Object.Position, Own);
        var (kept, crowded) = (new List<Box> { own }, new List<Box>());
        var terrains = Terrain.Entity.State.Get<TerrainEntity>();
        foreach (var other in terrains.Where(terrain => terrain != Terrain.Entity))
        {
            kept.Add(Around(other.Position, Middle));
            crowded.Add(Around(other.Position, Troops));
        }
        foreach (var castle in Terrain.Entity.State.Get<CastleEntity>())
        {
            kept.Add(Around(castle.GetComponent<CastleController>()!.LifePosition, Life));
            // Whoever besieges or defends the castle stands there.
            kept.Add(Around(terrains.MinBy(terrain => Vector3.Distance(terrain.Position, castle.Position))!.Position, Troops));
        }
        var centre = _ring.Settle(own, new Box(area.Min / scale, area.Max / scale), kept, crowded);
        Object.Position = new Vector3(centre * scale, 0);
        PointTo(camera.ToScreen(Terrain.Object.Position) / scale - centre, PointerGap * unit);

        // In units of the interface.
        Box Around(Vector3 place, Box size)
        {
            var seen = camera.ToScreen(place) / scale;
            return new Box(seen + size.Min * unit, seen + size.Max * unit);
        }
    }

    /// <summary>Lets the pointer lead from behind the nearest card to the terrain.</summary>
    private void PointTo(Vector2 terrain, float gap)
    {
        var from = _ring.Places.MinBy(place => Vector2.DistanceSquared(place, terrain));
        var way = terrain - from;
        _pointer.Offset = from;
        _pointer.Size = new Vector2(_pointer.Size.X, way.Length() - gap);
        _pointer.Object.LocalRotation = FieldView.Turn(MathF.Atan2(-way.X, way.Y));
    }

    private void Refresh()
    {
        foreach (var card in _cards)
        {
            if (FindUpgradable(card.CardData) is { } upgradable)
                UpdateUpgrade(card, upgradable);
            else
                UpdateBuild(card);
        }
    }

    private void UpdateBuild(TerrainMandalaCard card)
    {
        var data = card.CardData.Data;
        var validation = _validator.ValidateBuild(_localTeam, new BuildActionData(data.Key, Terrain.Entity.NodeId));
        card.Active = validation;
        card.Upgrade = card.Highest = false;
        card.LockedTier = validation.RequiredTier;
        card.ShowCost(data.Cost.Amount, validation.MissingResource == null);
    }

    private void UpdateUpgrade(TerrainMandalaCard card, IUpgradable upgradable)
    {
        var validation = _validator.ValidateLevelUpgrade(_localTeam, new LevelUpgradeActionData(upgradable.Id));
        card.Active = validation;
        card.Highest = validation.Result == LevelUpgradeValidation.Reason.ReachedMaxLevel;
        card.Upgrade = validation.Result != LevelUpgradeValidation.Reason.ReachedMaxLevel;
        card.LockedTier = default;
        card.ShowCost(upgradable.UpgradeCost.Amount, validation.MissingResource == null);
    }

    private void Clicked(TerrainMandalaCard card)
    {
        if (FindUpgradable(card.CardData) is { } upgradable)
            OnUpgrade?.Invoke(upgradable);
        else
            OnBuild?.Invoke(Terrain, card.CardData.Data);
    }

    /// <summary>The building of a card's kind that stands on the terrain and can be improved, or null.</summary>
    private IUpgradable? FindUpgradable(BuildingCardData card) =>
        card is CollectorCardData && Terrain.Entity.FindBuildings(card.Data).FirstOrDefault() is IUpgradable { CanUpgrade: true } found ? found : null;

    private void StopTweens()
    {
        Host.Tweens.Stop(Object);
        Host.Tweens.Stop(_group);
    }
}
