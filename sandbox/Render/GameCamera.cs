using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>Makes the camera on the same object show a certain area.</summary>
public sealed class GameCamera : Component
{
    [Authored]
    private float _boundsX;

    [Authored]
    private float _boundsY;

    [Authored]
    private ResolutionPolicy _policy;

    /// <summary>How to fit the area into a window of another shape.</summary>
    public enum ResolutionPolicy
    {
        ShowAll,
        FixedHeight,
        FixedWidth,
    }

    protected override void OnStarted()
    {
        var window = Host.Display.Size;
        var heightForWidth = _boundsX * window.Y / window.X;
        Require<Camera>().Size = _policy switch
        {
            ResolutionPolicy.FixedWidth => heightForWidth,
            ResolutionPolicy.FixedHeight => _boundsY,
            _ => Math.Max(heightForWidth, _boundsY),
        } / 2;
    }
}
