using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Member = Taloran.Shared.Protos.Ranking.Types.Member;

namespace Taloran.Client.Views.Ranking;

/// <summary>Fills lists of players and highlights the player's own row.</summary>
public sealed class RankingRows(ViewFactory viewFactory, string localPlayerId)
{
    /// <param name="countsWins">Whether scores are numbers of victories in a league.</param>
    /// <param name="onClick">Called with the player whose row is tapped.</param>
    public void Fill(ScrollableCellGrid grid, Member[] members, bool countsWins, Action<Member>? onClick = null)
    {
        new CellCollectionController(-1, null, grid).Reset([.. members.Select(static member => new Cell { ItemId = member.Id })], Create, CellTransition.Scale);

        PlayerRankingCell Create(CellContext context)
        {
            var member = members[context.Index];
            var cell = viewFactory.Create<PlayerRankingCell>("RankingRow", grid.Content);
            cell.SetupWithRankingMember(member, IsLocalPlayer(member), countsWins);
            if (onClick != null)
                cell.SetupInput(context.Index, _ => onClick(member));
            return cell;
        }
    }

    public bool IsLocalPlayer(Member member) => member.Id == localPlayerId;
}
