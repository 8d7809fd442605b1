using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;
using Path = Taloran.Shared.Game.Util.Path;

namespace Taloran.Client.Game.Input;

/// <summary>
/// The battle's touches: a tap opens the build menu of an own terrain, a drag from own troops sends them along a path, and
/// in rally mode a drag from a terrain sends on whoever arrives there.
/// </summary>
public sealed partial class InputController : Component, IInputController
{
    private const float HighlightTime = 0.5f;
    private const float HighlightIntensity = 1.2f;
    private const float HighlightFadeTime = 2.5f;

    // The slowest taps of somebody who taps on and on.
    private const float MaxPause = 0.6f;

    private readonly Dictionary<TerrainController, TerrainMandala> _terrainMandalas = [];
    private readonly List<TerrainController> _highlightedTerrains = [];
    private readonly List<Waypoint> _waypoints = [];

    [Authored]
    private SceneObject _mandalaTransform = null!;

    [Authored]
    private Template _mandalaTemplate = null!;

    [Authored]
    private SceneObject _messagesPanelTransform = null!;

    [Authored]
    private Template _messageOptionTemplate = null!;

    [Authored]
    private PathFeedback _pathFeedback = null!;

    [Authored(Optional = true)]
    private float _maxTerrainTapRadius = 2;

    private GestureRecognizer _gestureRecognizer = null!;
    private UnitSelector _unitSelector = null!;
    private TerrainSelector _terrainSelector = null!;
    private IInputSelector _inputSelector = null!;
    private Camera _mainCamera = null!;
    private IGameplay? _gameplay;
    private TerrainMandala? _mandala;
    private TerrainController? _toggled;
    private double _tappedAt;
    private Waypoint _finalWaypoint;
    private bool _swiping;
    private bool _rally;

    public event Action<TerrainMandala>? OnMandalaOpened;

    public event Action<bool>? OnRallyToggle;

    public Team LocalTeam { get; private set; }

    /// <summary>Whether touches mean anything yet.</summary>
    private bool Ready => _gameplay is { Status: not GameplayStatus.Waiting };

    public void Bind(Team localTeam, IGameplay gameplay)
    {
        HideMandala();
        CancelMovement();
        (LocalTeam, _gameplay) = (localTeam, gameplay);
        _terrainMandalas.Clear();
    }

    /// <summary>Changes between leading troops and setting rallies.</summary>
    public void ToggleRally()
    {
        Host.Interface.Pointer.IgnoreSeries();
        SetRally(!_rally);
    }

    public void ShowMandala(TerrainController terrain)
    {
        // Players tap again and again before they see what the first tap has done.
        var isRepeat = terrain == _toggled && Host.Time < _tappedAt + MaxPause;
        _tappedAt = Host.Time;
        if (isRepeat)
            return;
        var former = _mandala;
        HideMandala();
        _toggled = terrain;
        if (former?.Terrain == terrain)
            return;
        _mandala = GetMandala(terrain);
        _mandala.Show();
        OnMandalaOpened?.Invoke(_mandala);
    }

    public void HideMandala()
    {
        _mandala?.Dismiss();
        (_mandala, _toggled) = (null, null);
    }

    public void HideMandala(TerrainController terrain)
    {
        if (_mandala?.Terrain == terrain)
            HideMandala();
    }

    protected override void OnCreated()
    {
        _mainCamera = MainCamera.Find();
        _gestureRecognizer = Require<GestureRecognizer>();
        _unitSelector = Require<UnitSelector>();
        _terrainSelector = Require<TerrainSelector>();
        _inputSelector = _unitSelector;
        CreateMessageOptions();
    }

    protected override void OnEnabled()
    {
        _gestureRecognizer.InputBegan += InputBegan;
        _gestureRecognizer.InputMoved += InputMoved;
        _gestureRecognizer.InputEnded += InputEnded;
        _gestureRecognizer.Tapped += Tapped;
    }

    protected override void OnDisabled()
    {
        _gestureRecognizer.InputBegan -= InputBegan;
        _gestureRecognizer.InputMoved -= InputMoved;
        _gestureRecognizer.InputEnded -= InputEnded;
        _gestureRecognizer.Tapped -= Tapped;
        if (_swiping)
            Refuse();
    }

    protected override void OnFrame()
    {
        if (Ready && _swiping)
            UpdatePath();
        if (_mandala != null && _mandala.Terrain.Entity.ControllingTeam != LocalTeam)
            HideMandala();
    }

    private void SetRally(bool rally)
    {
        CancelMovement();
        _rally = rally;
        _inputSelector = rally ? _terrainSelector : _unitSelector;
        OnRallyToggle?.Invoke(rally);
    }

    private TerrainMandala GetMandala(TerrainController terrain)
    {
        if (_terrainMandalas.TryGetValue(terrain, out var known))
            return known;
        var made = Host.Instantiate(_mandalaTemplate, parent: _mandalaTransform).Get<TerrainMandala>()!;
        made.Object.ActiveSelf = false;
        made.Bind(LocalTeam, _gameplay!.Validator);
        made.Setup(terrain, _gameplay.Player(LocalTeam)!.Profile.Deck.BuildingCards.Select(static card => card.CardData));
        made.OnBuild += RequestBuild;
        made.OnUpgrade += RequestLevelUpgrade;
        _terrainMandalas.Add(terrain, made);
        return made;
    }

    private void Tapped(Vector2 position)
    {
        if (!Ready)
            return;
        var point = _mainCamera.ToGround(position);
        foreach (var waypoint in _gameplay!.Finder)
        {
            if (waypoint.Terrain?.HasRally(_gameplay.SimulationTeam) != true || waypoint.Terrain.GetComponent<TerrainController>() is not { } rallied || !rallied.TouchCancelRally(point))
                continue;
            RequestCancelRally(rallied);
            return;
        }
        if (_terrainSelector.RaycastTerrain(position) is { } terrain && terrain.Entity.ControllingTeam == LocalTeam
            && Vector3.Distance(terrain.Object.Position, point) < _maxTerrainTapRadius)
        {
            ShowMandala(terrain);
        }
        else
            HideMandala();
    }

    private void InputBegan(Vector2 start)
    {
        if (!Ready)
            return;
        CancelMovement();
        _pathFeedback.Clear();
        _inputSelector.Select(start, LocalTeam);
        _pathFeedback.Hide();
        if (_inputSelector.Empty())
            return;
        _swiping = true;
        _finalWaypoint = RaycastWaypoint(start, null);
        HideMandala();
    }

    private void InputMoved(Vector2 start, Vector2 current, float deltaTime)
    {
        if (_swiping)
            _finalWaypoint = RaycastWaypoint(current, _gameplay!.Finder.Convert(_inputSelector.Centroid()).Terrain);
    }

    private void InputEnded(Vector2 start, Vector2 end, float deltaTime)
    {
        if (!_swiping)
            return;
        _finalWaypoint = RaycastWaypoint(end, null);
        if (!TryFindPath(out var path))
        {
            Refuse();
            return;
        }
        _swiping = false;
        _inputSelector.Settle();
        ClearHighlights();
        _pathFeedback.Connect(PathFeedback.FeedbackStatus.Confirm, _waypoints);
        _pathFeedback.Dismiss(PathFeedback.FeedbackStatus.Confirm, CancelMovement);
        TerrainEntity[] terrains = [.. path.Select(static waypoint => waypoint.Terrain!)];
        if (_rally)
        {
            RequestRally(terrains);
            SetRally(false);
        }
        else
            RequestMovement(_inputSelector.Troops(), terrains);
    }

    private void Refuse()
    {
        _swiping = false;
        ClearHighlights();
        _pathFeedback.Dismiss(PathFeedback.FeedbackStatus.Invalid);
        CancelMovement();
    }

    /// <summary>Forgets what is selected, and for what.</summary>
    private void CancelMovement()
    {
        _finalWaypoint = default;
        _inputSelector.Clear();
    }

    private void UpdatePath()
    {
        if (_inputSelector.Empty())
        {
            Refuse();
            return;
        }
        var valid = TryFindPath(out _);
        HighlightTerrains(valid ? _waypoints : []);
        _pathFeedback.Connect(valid ? PathFeedback.FeedbackStatus.Valid : PathFeedback.FeedbackStatus.Invalid, _waypoints);
    }

    /// <summary>Finds the way of what is selected to the goal, and the waypoints to draw it by, which begin where the selection stands.</summary>
    private bool TryFindPath(out Path path)
    {
        var centre = _inputSelector.Centroid();
        var start = _gameplay!.Finder.Convert(centre);
        path = _finalWaypoint.NodeId is { } target && !_inputSelector.Empty() && !_inputSelector.Held()
            ? _gameplay.Finder.Find(_gameplay.SimulationTeam, centre, target, _inputSelector.Troops())
            : new Path();
        _waypoints.Clear();
        _waypoints.Add(start);
        if (path.Empty)
            _waypoints.Add(_finalWaypoint);
        else
            _waypoints.AddRange(path.Next == start ? path.Skip(1) : path);
        return !path.Empty;
    }

    /// <summary>What a pixel means as a goal: the terrain that lies there, else the ground.</summary>
    private Waypoint RaycastWaypoint(Vector2 position, TerrainEntity? ignored) =>
        _terrainSelector.RaycastTerrain(position, ignored) is { } terrain ? new Waypoint(terrain.Entity) : new Waypoint(_mainCamera.ToGround(position), null);

    private void HighlightTerrains(List<Waypoint> waypoints)
    {
        for (var i = _highlightedTerrains.Count - 1; i >= 0; i--)
        {
            var terrain = _highlightedTerrains[i];
            if (waypoints.Exists(waypoint => waypoint.Terrain == terrain.Entity))
                continue;
            terrain.RemoveHighlight(HighlightFadeTime);
            _highlightedTerrains.RemoveAt(i);
        }
        foreach (var waypoint in waypoints)
        {
            if (waypoint.Terrain?.GetComponent<TerrainController>() is not { } terrain || _highlightedTerrains.Contains(terrain))
                continue;
            _highlightedTerrains.Add(terrain);
            terrain.Highlight(HighlightTime, HighlightIntensity);
        }
    }

    private void ClearHighlights() => HighlightTerrains([]);
}
