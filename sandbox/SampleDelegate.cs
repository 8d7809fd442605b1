using System.Globalization;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Views.Core;
using Taloran.Sample.Animators;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Util;

namespace Taloran.Sample;

/// <summary>The sandbox, where developers can set up a battle and play it alone, against a bot or over the local network.</summary>
public sealed partial class SampleDelegate : Element
{
    private const string LogTag = "SampleDelegate";
    private const string SceneName = "Sandbox";

    private static readonly Color Dimmed = new(0.5f, 0.5f, 0.5f);

    private readonly Dictionary<Image, Color> _originalColors = [];

    [Authored]
    private SceneObject _setup = null!;

    [Authored]
    private SceneObject _panel = null!;

    [Authored]
    private ModeButton[] _modeButtons = [];

    [Authored]
    private TeamArea _home = null!;

    [Authored]
    private TeamArea _visitor = null!;

    [Authored]
    private MapsSelector _mapSelector = null!;

    [Authored]
    private SceneObject _localAddressArea = null!;

    [Authored]
    private Text _localAddressText = null!;

    [Authored]
    private TextInput _hostField = null!;

    [Authored]
    private TextInput _upgradeRatioField = null!;

    [Authored]
    private Toggle _flipEnabledToggle = null!;

    [Authored]
    private Toggle _fogOfWarToggle = null!;

    [Authored]
    private Toggle _timeoutToggle = null!;

    [Authored]
    private Toggle _capLevelsToggle = null!;

    [Authored]
    private Image _switchControllerButton = null!;

    [Authored]
    private Text _switchControllerText = null!;

    [Authored]
    private SceneObject _textureReloadButton = null!;

    private bool _playsAtOnce;
    private ContentLibrary _library = null!;
    private GameData _gameData = null!;

    /// <summary>Opens the sandbox. If it is already open, replaces it.</summary>
    /// <param name="createTransport">Creates the transport for battles over the network. The default is UDP.</param>
    public static SampleDelegate Open(EngineHost host, ContentLibrary library, Func<ITransport>? createTransport = null)
    {
        using var _ = host.Enter();
        host.Unload(SceneName);
        var opened = host.Instantiate(library.Template(SceneName), host.GetScene(SceneName)).Get<SampleDelegate>()!;
        opened._createTransport = createTransport;
        opened.Setup(library);
        return opened;
    }

    public void SelectPlayMode(Preferences.PlayMode mode)
    {
        Preferences.Mode = mode;
        ShowMode(mode);
    }

    public void SaveTeam(Team team)
    {
        Preferences.Team = team;
        ShowTeam(team);
    }

    public void SaveHost(string host) => Preferences.Host = host;

    public void SaveFlipEnabled(bool on) => Preferences.FlipModeEnabled = on;

    public void SaveFogOfWar(bool on) => Preferences.FogOfWar = on;

    public void SaveTimeout(bool on) => Preferences.Timeout = on;

    public void SaveCapLevels(bool on)
    {
        Preferences.CapLevels = on;
        _home.DeckSelector.EnableLevel = _visitor.DeckSelector.EnableLevel = !on;
    }

    public void SaveUpgradeRatio(string text)
    {
        // An empty field stands for the game's own factor.
        if (text.Length == 0)
            Preferences.UpgradeRatio = 0;
        else if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var ratio) && ratio > 0)
            Preferences.UpgradeRatio = ratio;
    }

    public void ReloadTextures() => FlipTextures.Instance.Reload().Detach();

    protected override void OnStarted()
    {
        if (_playsAtOnce || Preferences.AutoPlay)
            Play();
    }

    protected override void OnEnabled() => Host.Interface.KeyPressed += OnKeyPressed;

    protected override void OnDisabled() => Host.Interface.KeyPressed -= OnKeyPressed;

    private void Setup(ContentLibrary library)
    {
        _library = library;
        _gameData = GameData.Of(library);
        FlipTextures.Instance.Initialize(_gameData.EntityDataset.OfType<TroopData>(), Require<FlipTextureLoader>());
        ClientSetup.Prepare(Host, library);
        SceneAudio.Instance.PlayMusicForScene(SceneContext.State.MainMenu);
        foreach (var image in _modeButtons.Select(static button => button.Image).Concat([_home.Button, _home.Area, _visitor.Button, _visitor.Area]))
            _originalColors.Add(image, image.Color);
        _mapSelector.Setup(_gameData.MapDataset);
        _mapSelector.Key = Preferences.Map;
        _mapSelector.OnChanged += static key => Preferences.Map = key;
        SetupDeck(_home.DeckSelector, Preferences.HomeDeck, static deck => Preferences.HomeDeck = deck);
        SetupDeck(_visitor.DeckSelector, Preferences.VisitorDeck, static deck => Preferences.VisitorDeck = deck);
        _localAddressText.Content = NetworkUtils.LocalAddress;
        _hostField.Content = Preferences.Host;
        _upgradeRatioField.Content = Preferences.UpgradeRatio > 0 ? Preferences.UpgradeRatio.ToString(CultureInfo.InvariantCulture) : "";
        _flipEnabledToggle.IsOn = Preferences.FlipModeEnabled;
        _fogOfWarToggle.IsOn = Preferences.FogOfWar;
        _timeoutToggle.IsOn = Preferences.Timeout;
        _capLevelsToggle.IsOn = Preferences.CapLevels;
        _panel.ActiveSelf = false;
        ShowMode(Preferences.Mode);
    }

    private void SetupDeck(DeckSelector selector, Preferences.Deck? deck, Action<Preferences.Deck?> save)
    {
        selector.Setup(_gameData.CardDataset);
        selector.Deck = deck;
        selector.OnChanged += save;
    }

    private void ShowMode(Preferences.PlayMode mode)
    {
        foreach (var button in _modeButtons)
            Highlight(button.Image, button.Mode == mode);
        _localAddressArea.ActiveSelf = mode is Preferences.PlayMode.Host or Preferences.PlayMode.Server;
        _hostField.Object.ActiveSelf = mode == Preferences.PlayMode.Client;
        // By default, gives two connected computers different teams.
        Preferences.Team = mode switch
        {
            Preferences.PlayMode.Host => Team.Home,
            Preferences.PlayMode.Client => Team.Visitor,
            Preferences.PlayMode.Server => Team.None,
            _ => Preferences.Team == Team.None ? Team.Home : Preferences.Team,
        };
        ShowTeam(Preferences.Team);
    }

    private void ShowTeam(Team team)
    {
        var bothDecks = Preferences.Mode is Preferences.PlayMode.Alone or Preferences.PlayMode.Practice;
        foreach (var (area, own) in new[] { (_home, Team.Home), (_visitor, Team.Visitor) })
        {
            Highlight(area.Button, team == own);
            Highlight(area.Area, team == own);
            area.Selector.ActiveSelf = bothDecks || team == own;
        }
    }

    private void Highlight(Image image, bool on) => image.Color = on ? _originalColors[image] : Dimmed.WithAlpha(_originalColors[image].A);

    private void OnKeyPressed(string key)
    {
        switch (key)
        {
            case "F5":
                RestartSetup();
                break;
            case "R":
                ReloadSetup();
                break;
            case "S":
                SwitchController();
                break;
            case "F":
                ToggleFog();
                break;
        }
    }

    public sealed record ModeButton(Preferences.PlayMode Mode, Image Image);

    /// <summary>The controls for one team on the set-up screen.</summary>
    /// <param name="Button">Selects the team.</param>
    /// <param name="Area">The background of the deck editor.</param>
    /// <param name="Selector">Hidden while the team's deck is not needed.</param>
    public sealed record TeamArea(Image Button, Image Area, SceneObject Selector, DeckSelector DeckSelector);
}
