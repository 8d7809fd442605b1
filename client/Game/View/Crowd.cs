using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>
/// Shows figures that are close together a little further apart so that they hide less of each other. Their positions in the
/// simulation do not change.
/// </summary>
public sealed class Crowd : Component
{
    private const string SceneTag = "Crowd";

    // The space that figures of normal size need sideways and in depth so that at most a third of each is hidden.
    private static readonly Vector2 Spacing = new(0.74f, 1.2f);

    // Exponential smoothing, per second: how fast figures move apart, and how fast they return to their real position.
    private const float SeparationResponse = 9;
    private const float ReturnResponse = 0.4f;

    private const float MaxOffset = 1.6f;

    // How many times per frame figures push each other apart. With more rounds, pushes spread faster through a large melee.
    private const int Rounds = 2;

    private readonly List<Figure> _figures = [];

    /// <summary>Returns the crowd on a host's battlefield, or null.</summary>
    public static Crowd? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<Crowd>();

    public void Add(Figure figure) => _figures.Add(figure);

    public void Remove(Figure figure) => _figures.Remove(figure);

    protected override void OnCreated() => Object.Tag = SceneTag;

    protected override void OnAnimate()
    {
        var separation = Math.Min(SeparationResponse * Host.FrameTime, 0.5f);
        var remainder = 1 - Math.Min(ReturnResponse * Host.FrameTime, 1);
        for (var round = 0; round < Rounds; round++)
            SeparateAll(separation);
        foreach (var figure in _figures)
        {
            var offset = figure.Offset * remainder;
            figure.Offset = offset.LengthSquared() > MaxOffset * MaxOffset ? Vector2.Normalize(offset) * MaxOffset : offset;
        }
    }

    private void SeparateAll(float fraction)
    {
        SortByDepth();
        for (var i = 0; i < _figures.Count; i++)
        {
            for (var j = i + 1; j < _figures.Count && Separate(_figures[i], _figures[j], fraction); j++)
            {
            }
        }
    }

    /// <summary>
    /// Moves two figures apart if they are too close. Returns false if the second figure is far behind the first. The figures are
    /// sorted by depth, so the caller can then skip the rest.
    /// </summary>
    private static bool Separate(Figure near, Figure far, float fraction)
    {
        var spacing = Spacing * ((near.Size + far.Size) / 2);
        var difference = (far.ShownPosition - near.ShownPosition) / spacing;
        if (difference.Y >= 2)
            return false;
        var distance = difference.Length();
        if (distance >= 1)
            return true;
        // Figures at almost the same position move apart sideways.
        var push = (distance > 0.01f ? difference / distance : Vector2.UnitX) * spacing * ((1 - distance) * fraction / 2);
        near.Offset -= push;
        far.Offset += push;
        return true;
    }

    private void SortByDepth()
    {
        // Insertion sort because the figures are still nearly sorted from the last frame.
        for (var i = 1; i < _figures.Count; i++)
        {
            var figure = _figures[i];
            var index = i;
            for (; index > 0 && _figures[index - 1].ShownPosition.Y > figure.ShownPosition.Y; index--)
                _figures[index] = _figures[index - 1];
            _figures[index] = figure;
        }
    }

    /// <summary>The position of a figure on the ground, and the offset from there at which it is shown.</summary>
    /// <param name="size">The figure's size relative to a soldier.</param>
    public sealed class Figure(float size)
    {
        public float Size => size;

        public Vector2 Position { get; set; }

        public Vector2 Offset { get; set; }

        public Vector2 ShownPosition => Position + Offset;
    }
}
