using System.Numerics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Rotates its object continuously.</summary>
public sealed class RectRotator : Element
{
    /// <summary>Degrees per second.</summary>
    public float Speed { get; set; } = 200;

    protected override void OnFrame() =>
        Object.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(Speed * Host.FrameTime));
}
