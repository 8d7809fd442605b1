using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>What the profile screen shows about a player.</summary>
public readonly record struct ProfileInfo(
    string Name,
    string Locale,
    int Level,
    int Score,
    ArenaData? Arena,
    int CastleHealth,
    int GamesPlayed,
    int Victories,
    int MaxScore);

public sealed class PlayerProfileView : AnimatedView
{
    [Authored]
    private Text _playerNameText = null!;

    [Authored]
    private SceneObject _playerChangeNameIcon = null!;

    [Authored]
    private Image _playerFlagImage = null!;

    [Authored]
    private Text _playerLevelText = null!;

    [Authored]
    private Text _playerTrophiesText = null!;

    [Authored]
    private Text _playerArenaText = null!;

    [Authored]
    private Image _playerArenaBackground = null!;

    [Authored]
    private Text _castleHealthText = null!;

    [Authored]
    private Text _statsGamesPlayedText = null!;

    [Authored]
    private Text _statsVictoriesText = null!;

    [Authored]
    private Text _statsMaxScoreText = null!;

    [Authored]
    private SceneObject _playerInfoPanel = null!;

    [Authored]
    private SceneObject _battleLogPanel = null!;

    /// <summary>Shown instead of the battle log if the log is empty.</summary>
    [Authored]
    private SceneObject _emptyBattleLog = null!;

    [Authored]
    private Tabs _tabs = null!;

    public event Action? OnChangeName;

    /// <summary>Raised when the player opens the battle log.</summary>
    public event Action? OnBattleLog;

    [Authored]
    public DeckMandala DeckMandala { get; private set; } = null!;

    [Authored]
    public ScrollableCellGrid BattleLogGrid { get; private set; } = null!;

    public bool CanChangeName
    {
        set => _playerChangeNameIcon.ActiveSelf = value;
    }

    public bool HasBattles
    {
        set => _emptyBattleLog.ActiveSelf = !value;
    }

    public void SetupPlayerInfo(in ProfileInfo info)
    {
        (_playerNameText.Content, _playerLevelText.Content, _playerTrophiesText.Content) =
            (info.Name, $"Level {info.Level}", StringUtils.GetSpacedString(info.Score));
        _playerFlagImage.Sprite = ClientDatasets.Instance.Flags.Find(info.Locale)?.Sprite;
        (_playerArenaText.Content, _playerArenaBackground.Sprite) = ($"Arena {info.Arena?.Number} - {info.Arena?.Name}", info.Arena?.ArenaBackground);
        _castleHealthText.Content = StringUtils.GetSpacedString(info.CastleHealth);
        (_statsGamesPlayedText.Content, _statsVictoriesText.Content, _statsMaxScoreText.Content) =
            (StringUtils.GetSpacedString(info.GamesPlayed), StringUtils.GetSpacedString(info.Victories), StringUtils.GetSpacedString(info.MaxScore));
    }

    public void ShowPlayerInfo() => Show(0);

    /// <summary>Hides the tab of the battle log. Use this for other players, whose battle logs are not available.</summary>
    public void HideTabs() => _tabs.Show(0, alone: true);

    public void OnChangeNameClick() => OnChangeName?.Invoke();

    protected override void OnCreated()
    {
        base.OnCreated();
        _tabs.Chosen += Show;
    }

    private void Show(int tab)
    {
        _tabs.Show(tab);
        (_playerInfoPanel.ActiveSelf, _battleLogPanel.ActiveSelf) = (tab == 0, tab == 1);
        if (tab == 1)
            OnBattleLog?.Invoke();
    }
}
