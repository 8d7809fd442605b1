using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.Cameras;

/// <summary>Lays warm light over one corner of the picture and a cool shade over the opposite one.</summary>
public sealed class Sunlight : Component, IStaged
{
    [Authored] private Color _light;
    [Authored] private Color _shade;

    public int Layer { get; set; }

    float IStaged.Depth => 0;

    void IStaged.Draw(DrawList picture, Camera camera, float scale)
    {
        var (low, high) = (picture.Frame.Min, picture.Frame.Max);
        ReadOnlySpan<Vector2> corners = [new(low.X, high.Y), high, low, new(high.X, low.Y)];
        picture.Add(corners, [DrawList.Pack(_light), 0, 0, 0]);
        picture.Add(corners, [0, 0, 0, DrawList.Pack(_shade)]);
    }

    protected override void OnEnabled() => Host.Stage.Add(this);

    protected override void OnDisabled() => Host.Stage.Remove(this);
}
