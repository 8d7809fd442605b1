using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>Lets the camera on its object show an area, whatever the shape of the window.</summary>
public sealed class GameCamera : Component
{
    [Authored]
    private float _boundsX;

    [Authored]
    private float _boundsY;

    [Authored]
    private ResolutionPolicy _policy;

    /// <summary>What is kept when the window has another shape than the area.</summary>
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
