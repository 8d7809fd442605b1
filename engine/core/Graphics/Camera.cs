using System.Numerics;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>An orthographic camera, which looks along its object's third axis.</summary>
public sealed class Camera : Component
{
    private Vector3 _position;
    private Vector3 _right;
    private Vector3 _up;
    private Vector2 _centre;

    /// <summary>Half the height, in world units, of what is seen.</summary>
    public float Size { get; set; } = 5;

    /// <summary>Pixels for one unit of the world.</summary>
    public float Scale => Host.Display.Size.Y / (2 * Size);

    /// <summary>The pixel, from the bottom left, on which a point of the world is seen.</summary>
    public Vector2 ToScreen(Vector3 point)
    {
        UpdateView();
        return Project(point, Scale);
    }

    /// <summary>The line of sight through a pixel.</summary>
    public (Vector3 Origin, Vector3 Direction) ToRay(Vector2 pixel)
    {
        UpdateView();
        var offset = (pixel - _centre) / Scale;
        return (_position + _right * offset.X + _up * offset.Y, Vector3.Transform(Vector3.UnitZ, Object.Rotation));
    }

    /// <summary>The point of the ground, where y is 0, that is seen on a pixel.</summary>
    public Vector3 ToGround(Vector2 pixel)
    {
        var (origin, direction) = ToRay(pixel);
        return origin - direction * (origin.Y / direction.Y);
    }

    /// <summary>Takes over where the object stands, for any number of points that are projected next.</summary>
    internal void UpdateView() => UpdateView(Host.Display.Size);

    /// <inheritdoc cref="UpdateView()"/>
    /// <param name="size">The size in pixels of the picture that they are projected on.</param>
    internal void UpdateView(Vector2 size)
    {
        var rotation = Object.Rotation;
        _position = Object.Position;
        _right = Vector3.Transform(Vector3.UnitX, rotation);
        _up = Vector3.Transform(Vector3.UnitY, rotation);
        _centre = size / 2;
    }

    /// <summary>The pixel of a point for those who draw themselves: quicker, as the camera stands still meanwhile.</summary>
    public Vector2 Project(Vector3 point, float scale)
    {
        var offset = point - _position;
        return _centre + new Vector2(Vector3.Dot(offset, _right), Vector3.Dot(offset, _up)) * scale;
    }

    protected internal override void OnEnabled() => Host.Stage.Cameras.Add(this);

    protected internal override void OnDisabled() => Host.Stage.Cameras.Remove(this);
}
