using Engine.Content;
using Engine.Interface;
using Taloran.Client.App;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Account;

/// <summary>A row in the news list, with the title and text of one inbox message.</summary>
public sealed class NewsCell : CellView
{
    [Authored]
    private Text _title = null!;

    [Authored]
    private Text _content = null!;

    public void Setup(InboxMessage message) => (_title.Content, _content.Content) = (message.Title ?? "", message.Content ?? "");
}
