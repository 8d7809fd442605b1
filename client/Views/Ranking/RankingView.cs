using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Member = Taloran.Shared.Protos.Ranking.Types.Member;

namespace Taloran.Client.Views.Ranking;

public sealed class RankingView : AnimatedView
{
    [Authored]
    private SceneObject _rankingPanel = null!;

    [Authored]
    private SceneObject _leaguePanel = null!;

    [Authored]
    private Image[] _flags = [];

    [Authored]
    private SceneObject _loading = null!;

    [Authored]
    private PlayerRankingCell _localPlayerCell = null!;

    [Authored]
    private SceneObject _alreadyOnTopPanel = null!;

    [Authored]
    private Text _alreadyOnTopPlayersText = null!;

    [Authored]
    private Text _leagueSeasonText = null!;

    [Authored]
    public Tabs Tabs { get; private set; } = null!;

    [Authored]
    public ScrollableCellGrid RankingGrid { get; private set; } = null!;

    [Authored]
    public ScrollableCellGrid LeagueGrid { get; private set; } = null!;

    /// <summary>The first three players of the league.</summary>
    [Authored]
    public RankingSpecialCell[] Winners { get; private set; } = [];

    /// <summary>The flag of the player's country.</summary>
    public Sprite? Flag
    {
        set => Array.ForEach(_flags, flag => flag.Sprite = value);
    }

    public bool Loading
    {
        set => _loading.ActiveSelf = value;
    }

    public string LeagueStatus
    {
        set => _leagueSeasonText.Content = value;
    }

    public void ShowContext(RankingContext context)
    {
        Tabs.Show((int)context);
        var isLeague = context == RankingContext.League;
        (_rankingPanel.ActiveSelf, _leaguePanel.ActiveSelf) = (!isLeague, isLeague);
    }

    /// <summary>Scrolls to the player's row, or shows it below the list if the list does not contain it.</summary>
    /// <param name="member">The player, or null if the rank is unknown.</param>
    /// <param name="pageSize">The last rank that is displayed.</param>
    /// <param name="row">The index of the row to scroll to if the list contains the player.</param>
    /// <param name="topSize">The last rank that gets congratulations.</param>
    public void SetupLocalPlayer(Member? member, int pageSize, ScrollableCellGrid list, int row, int topSize)
    {
        var isListed = member?.Rank <= pageSize;
        (_alreadyOnTopPanel.ActiveSelf, _localPlayerCell.Object.ActiveSelf) = (member?.Rank <= topSize, member != null && !isListed);
        _alreadyOnTopPlayersText.Content = $"Congratulations, you are in the top {topSize}!";
        if (member != null && !isListed)
            _localPlayerCell.SetupWithRankingMember(member, isLocalPlayer: true);
        else if (isListed && list.CellViews.ElementAtOrDefault(row) is { } cell)
            list.Object.GetBelow<ScrollArea>()!.ScrollTo(cell.Rectangle, centred: true);
    }
}
