using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

public sealed class NewsView : AnimatedView
{
    [Authored]
    private SceneObject _emptyLayout = null!;

    [Authored]
    public ScrollableCellGrid Grid { get; private set; } = null!;

    /// <summary>Whether there are no messages.</summary>
    public bool Empty
    {
        set => _emptyLayout.ActiveSelf = value;
    }
}
