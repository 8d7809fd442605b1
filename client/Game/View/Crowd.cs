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
    private static readonly Vector2 Room = new(0.74f, 1.2f);

    // Exponential smoothing, per second, of how figures give way to each other and go back to where they stand.
    private const float Parting = 9;
    private const float Returning = 0.4f;

    private const float Furthest = 1.6f;

    // Relaxation rounds per frame: in a large melee a push has to reach the outermost before the next one comes.
    private const int Rounds = 2;

    private readonly List<Place> _places = [];

    /// <summary>The crowd on a host's battlefield, or null.</summary>
    public static Crowd? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<Crowd>();

    public void Add(Place place) => _places.Add(place);

    public void Remove(Place place) => _places.Remove(place);

    protected override void OnCreated() => Object.Tag = SceneTag;

    protected override void OnAnimate()
    {
        var parting = Math.Min(Parting * Host.FrameTime, 0.5f);
        var returning = 1 - Math.Min(Returning * Host.FrameTime, 1);
        for (var round = 0; round < Rounds; round++)
            PartAll(parting);
        foreach (var place in _places)
        {
            var shift = place.Shift * returning;
            place.Shift = shift.LengthSquared() > Furthest * Furthest ? Vector2.Normalize(shift) * Furthest : shift;
        }
    }

    private void PartAll(float share)
    {
        SortByDepth();
        for (var i = 0; i < _places.Count; i++)
        {
            for (var j = i + 1; j < _places.Count && Part(_places[i], _places[j], share); j++)
            {
            }
        }
    }

    /// <summary>Moves two figures apart; returns whether there may be others as near in depth.</summary>
    private static bool Part(Place near, Place far, float share)
    {
        var room = Room * ((near.Size + far.Size) / 2);
        var way = (far.Seen - near.Seen) / room;
        if (way.Y >= 2)
            return false;
        var distance = way.Length();
        if (distance >= 1)
            return true;
        // Figures in the very same spot part to the sides on which they came.
        var push = (distance > 0.01f ? way / distance : Vector2.UnitX) * room * ((1 - distance) * share / 2);
        near.Shift -= push;
        far.Shift += push;
        return true;
    }

    private void SortByDepth()
    {
        // Insertion sort, as the last frame has left them nearly sorted.
        for (var i = 1; i < _places.Count; i++)
        {
            var place = _places[i];
            var at = i;
            for (; at > 0 && _places[at - 1].Seen.Y > place.Seen.Y; at--)
                _places[at] = _places[at - 1];
            _places[at] = place;
        }
    }

    /// <summary>Where a figure stands on the ground, and how far from there it is shown.</summary>
    /// <param name="size">How large it is beside a soldier.</param>
    public sealed class Place(float size)
    {
        public float Size => size;

        public Vector2 Stand { get; set; }

        public Vector2 Shift { get; set; }

        public Vector2 Seen => Stand + Shift;
    }
}
