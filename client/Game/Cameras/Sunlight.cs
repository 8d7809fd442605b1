using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Client.Game.Cameras;

/// <summary>
/// Adds warm light in one corner of the image and a cool shade in the opposite one. In wide windows, it also darkens the land
/// beside the field so that the field stays the brightest part.
/// </summary>
public sealed class Sunlight : Component, IStageItem
{
    [Authored] private Color _light;
    [Authored] private Color _shade;
    [Authored] private Color _dusk;

    /// <summary>The distance from the centre of the field to the land beside it.</summary>
    [Authored] private float _fieldEnd;

    public int Layer { get; set; }

    float IStageItem.Depth => 0;

    void IStageItem.Draw(DrawList drawList, Camera camera, float scale)
    {
        var (low, high) = (drawList.Frame.Min, drawList.Frame.Max);
        ReadOnlySpan<Vector2> corners = [new(low.X, high.Y), high, low, new(high.X, low.Y)];
        drawList.Add(corners, [DrawList.Pack(_light), 0, 0, 0]);
        drawList.Add(corners, [0, 0, 0, DrawList.Pack(_shade)]);
        Darken(drawList, camera.Project(new Vector3(-_fieldEnd, 0, 0), scale).X, low.X);
        Darken(drawList, camera.Project(new Vector3(_fieldEnd, 0, 0), scale).X, high.X);
    }

    private void Darken(DrawList drawList, float from, float end)
    {
        var (low, high) = (drawList.Frame.Min, drawList.Frame.Max);
        if (from <= low.X || from >= high.X)
            return;
        var dark = DrawList.Pack(_dusk);
        drawList.Add([new(from, high.Y), new(end, high.Y), new(from, low.Y), new(end, low.Y)], [0, dark, 0, dark]);
    }

    protected override void OnEnabled() => Host.Stage.Add(this);

    protected override void OnDisabled() => Host.Stage.Remove(this);
}
