using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>Walks in circles around its starting position.</summary>
public sealed class Stroller : Component
{
    [Authored]
    private Vector2 _reach;

    /// <summary>The time for one circle, in seconds.</summary>
    [Authored, AuthoredRange(0.1, 1000)]
    private float _duration;

    private Vector3 _start;

    protected override void OnCreated() => _start = Object.LocalPosition;

    protected override void OnFrame()
    {
        var (up, along) = MathF.SinCos((float)(Host.Time / _duration % 1) * MathF.Tau);
        Object.LocalPosition = _start + new Vector3(along * _reach.X, up * _reach.Y, 0);
    }
}
