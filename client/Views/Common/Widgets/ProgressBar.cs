using System.Numerics;
using Engine.Content;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Shows progress by changing the width of a rectangle.</summary>
public sealed class ProgressBar : Element
{
    [Authored]
    private Rectangle _progressObject = null!;

    [Authored]
    private float _minSize;

    [Authored]
    private float _maxSize;

    private float _initialHeight;

    /// <param name="progress">From 0, where the bar is invisible, to 1.</param>
    public void SetProgress(float progress)
    {
        var width = progress <= 0 ? 0 : float.Lerp(_minSize, _maxSize, Math.Min(progress, 1));
        _progressObject.Size = new Vector2(width, _initialHeight);
    }

    protected override void OnCreated() => _initialHeight = _progressObject.Size.Y;
}
