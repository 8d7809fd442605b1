using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>Covers the screen while the player has to wait for a response.</summary>
public sealed class RequestBlockViewController(Template template) : CloseableViewController<RequestBlockView>(template)
{
    /// <param name="text">Says what the player is waiting for, or null.</param>
    /// <param name="opaque">Whether the screen below is hidden.</param>
    public void Setup(string? text, bool opaque) => View.Setup(text, opaque);
}
