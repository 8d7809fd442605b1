using Engine.Content;
using Engine.Interface;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>Covers everything and blocks all input.</summary>
public sealed class RequestBlockView : AnimatedView
{
    [Authored]
    private Text _label = null!;

    [Authored]
    private Rectangle _labelPanel = null!;

    [Authored]
    private Rectangle _bgOpaque = null!;

    [Authored]
    private Rectangle _bgTransparent = null!;

    public void Setup(string? text, bool opaque)
    {
        _bgOpaque.Object.ActiveSelf = opaque;
        _bgTransparent.Object.ActiveSelf = !opaque;
        _labelPanel.Object.ActiveSelf = !string.IsNullOrWhiteSpace(text);
        _label.Content = text ?? "";
    }
}
