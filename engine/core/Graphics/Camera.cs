using System.Numerics;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>An orthographic camera that looks along the z axis of its object.</summary>
public sealed class Camera : Component
{
    private Vector3 _position;
    private Vector3 _right;
    private Vector3 _up;
    private Vector2 _centre;

    /// <summary>Half of the visible height, in world units.</summary>
    public float Size { get; set; } = 5;

    /// <summary>The number of pixels per world unit.</summary>
    public float Scale => Host.Display.Size.Y / (2 * Size);

    /// <summary>Returns the pixel at which a point in the world appears, counted from the bottom left.</summary>
    public Vector2 ToScreen(Vector3 point)
    {
        UpdateView();
        return Project(point, Scale);
    }

    /// <summary>Returns the line of sight through a pixel.</summary>
    public (Vector3 Origin, Vector3 Direction) ToRay(Vector2 pixel)
    {
        UpdateView();
        var offset = (pixel - _centre) / Scale;
        return (_position + _right * offset.X + _up * offset.Y, Vector3.Transform(Vector3.UnitZ, Object.Rotation));
    }

    /// <summary>Returns the point on the ground, where y is 0, that appears at a pixel.</summary>
    public Vector3 ToGround(Vector2 pixel)
    {
        var (origin, direction) = ToRay(pixel);
        return origin - direction * (origin.Y / direction.Y);
    }

    /// <summary>Stores the object's current position and rotation for <see cref="Project"/>.</summary>
    internal void UpdateView() => UpdateView(Host.Display.Size);

    /// <inheritdoc cref="UpdateView()"/>
    /// <param name="size">The size in pixels of the image to draw.</param>
    internal void UpdateView(Vector2 size)
    {
        var rotation = Object.Rotation;
        _position = Object.Position;
        _right = Vector3.Transform(Vector3.UnitX, rotation);
        _up = Vector3.Transform(Vector3.UnitY, rotation);
        _centre = size / 2;
    }

    /// <summary>A faster <see cref="ToScreen"/> for code that draws. Uses the position stored by <see cref="UpdateView()"/>.</summary>
    public Vector2 Project(Vector3 point, float scale)
    {
        var offset = point - _position;
        return _centre + new Vector2(Vector3.Dot(offset, _right), Vector3.Dot(offset, _up)) * scale;
    }

    protected internal override void OnEnabled() => Host.Stage.Cameras.Add(this);

    protected internal override void OnDisabled() => Host.Stage.Cameras.Remove(this);
}
