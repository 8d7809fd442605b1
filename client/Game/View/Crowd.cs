using System.Numerics;
using Engine;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>
/// Separation (as in flocking) for the eye alone: figures that fight side by side are shown a little further apart
/// than they stand, more so in depth, where the camera presses them together.
/// </summary>
public sealed class Crowd : Component
{
    private const string SceneTag = "Crowd";

    // What figures of the common size need to the right and in depth, so that a third of each is hidden at most.
    private static readonly Vector2 Spacing = new(0.74f, 1.2f);

    // Exponential smoothing, per second, of how figures give way to each other and go back to where they stand.
    private const float SeparationResponse = 9;
    private const float ReturnResponse = 0.4f;

    private const float MaxOffset = 1.6f;

    // Relaxation rounds per frame: in a large melee a push has to reach the outermost before the next one comes.
    private const int Rounds = 2;

    private readonly List<Figure> _figures = [];

    /// <summary>The crowd on a host's battlefield, or null.</summary>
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

    /// <summary>Moves two figures apart; returns whether there may be others as near in depth.</summary>
    private static bool Separate(Figure near, Figure far, float fraction)
    {
        var spacing = Spacing * ((near.Size + far.Size) / 2);
        var difference = (far.ShownPosition - near.ShownPosition) / spacing;
        if (difference.Y >= 2)
            return false;
        var distance = difference.Length();
        if (distance >= 1)
            return true;
        // Figures in the very same spot part to the sides on which they came.
        var push = (distance > 0.01f ? difference / distance : Vector2.UnitX) * spacing * ((1 - distance) * fraction / 2);
        near.Offset -= push;
        far.Offset += push;
        return true;
    }

    private void SortByDepth()
    {
        // Insertion sort, as the last frame has left them nearly sorted.
        for (var i = 1; i < _figures.Count; i++)
        {
            var figure = _figures[i];
            var index = i;
            for (; index > 0 && _figures[index - 1].ShownPosition.Y > figure.ShownPosition.Y; index--)
                _figures[index] = _figures[index - 1];
            _figures[index] = figure;
        }
    }

    /// <summary>Where a figure stands on the ground, and how far from there it is shown.</summary>
    /// <param name="size">How large it is beside a soldier.</param>
    public sealed class Figure(float size)
    {
        public float Size => size;

        public Vector2 Position { get; set; }

        public Vector2 Offset { get; set; }

        public Vector2 ShownPosition => Position + Offset;
    }
}
