using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>Shows the messages that the game's operators have written for all players.</summary>
public sealed class NewsViewController(Template template, ViewFactory viewFactory, IReadOnlyList<InboxMessage> messages)
    : CloseableViewController<NewsView>(template)
{
    protected override void OnPresent()
    {
        View.Empty = messages.Count == 0;
        new CellCollectionController(-1, null, View.Grid)
            .Reset([.. messages.Select(static (_, i) => new Cell { ItemId = $"{i}" })], CreateCell, CellTransition.Scale);
    }

    private NewsCell CreateCell(CellContext context)
    {
        var cell = viewFactory.Create<NewsCell>("NewsCell", View.Grid.Content);
        cell.Setup(messages[context.Index]);
        return cell;
    }
}
