using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game.Cameras;

/// <summary>Fog of war: covers with clouds what the player's side does not see. The ground shimmers through them.</summary>
public sealed class FogView : Component, IStaged
{
    private const string SceneTag = "Fog";

    private const int Columns = 14;
    private const int Rows = 24;

    // Between clouds, in world units: across the field and into its depth.
    private static readonly Vector2 Gap = new(1.4f, 1.8f);
    private static readonly Vector2 Corner = new(-9.3f, -1.5f);

    // How far before and behind the end of a side's sight the clouds begin.
    private const float Inner = 0.8f;
    private const float Outer = 1.9f;

    // How deep into the field the ground is seen through the fog: its picture ends there.
    private const float GroundEnd = 39.6f;

    // Seconds from one look at what a side sees to the next.
    private const float LookGap = 0.1f;

    private const float CastleWidth = 0.9f;
    private static readonly Vector3 CastleTowers = new(0, 0, 1.8f);

    // Where less than this is covered, there are no clouds.
    private const float Thinnest = 0.3f;

    // Clouds that would stay smaller than this vanish: they would look like dirt.
    private const float MinCloudSize = 0.5f;

    // How many rows of clouds go at the same time while the fog lifts.
    private const float Hem = 2;

    // Exponential smoothing of the cover, per second.
    private const float Response = 3;

    [Authored] private Sprite[] _clouds = [];
    [Authored] private Sprite[] _edges = [];
    [Authored] private Sprite _shade = null!;
    [Authored] private SpriteRenderer[] _grounds = [];

    /// <summary>How much of the ground is seen through the clouds.</summary>
    [Authored] private float _shimmer;

    private readonly float[] _goals = new float[Columns * Rows];
    private readonly float[] _cover = new float[Columns * Rows];
    private float _untilLook;
    private bool _drawn;

    public int Layer { get; set; }

    float IStaged.Depth => 0;

    /// <summary>The battle whose side Home is the player's.</summary>
    public State? State { get; set; }

    /// <summary>How thick the fog is, from 0 for none to 1.</summary>
    public float Intensity { get; set; } = 1;

    /// <summary>How far the fog has lifted, from 0 for not at all to 1: like a curtain, from the player's end of the field on.</summary>
    public float Lift { get; set; }

    /// <summary>Takes its clouds from a skin.</summary>
    public MapSkinData Skin
    {
        set => (_clouds, _edges) = ([.. _clouds.Select(value.Dress)], [.. _edges.Select(value.Dress)]);
    }

    /// <summary>The fog of a host's battlefield, or null.</summary>
    public static FogView? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<FogView>();

    /// <summary>How much of a point the fog covers, from 0 to 1.</summary>
    public float CoverAt(Vector3 point) => Intensity * Read(_cover, point) * Remaining((point.Z - Corner.Y) / Gap.Y);

    void IStaged.Draw(DrawList picture, Camera camera, float scale)
    {
        if (Intensity <= 0 || Lift >= 1)
            return;
        // Stretched: the outermost clouds go on to the ends of the window, whatever its shape.
        var seen = picture.Frame.Size / scale;
        var beyond = (int)Math.Ceiling(Math.Max(seen.X / 2 + Corner.X, 0) / Gap.X) + 1;
        var (first, last) = (-beyond, Columns + beyond);
        var farthest = Math.Max(Rows, (int)Math.Ceiling((seen.Y / FieldView.Depth - Corner.Y) / Gap.Y) + 1);
        for (var row = farthest - 1; row >= 0; row--)
        {
            for (var column = first; column < last; column++)
            {
                if (Edge(column, row) is > 0 and var edge)
                    Add(picture, camera, scale, _shade, column, row, 1, edge);
            }
        }
        // Painter's algorithm: nearer clouds cover farther ones, and leave their bright upper rims to be seen.
        for (var row = farthest - 1; row >= 0; row--)
        {
            for (var column = first; column < last; column++)
            {
                var kind = Kind(column, row);
                var edge = Edge(column, row);
                if (edge < 1)
                    Add(picture, camera, scale, _clouds[kind], column, row, 1, 1);
                if (edge > 0)
                    Add(picture, camera, scale, _edges[kind], column, row, _clouds[kind].Size.X / _edges[kind].Size.X, edge);
            }
        }
        foreach (var ground in _grounds)
            DrawGround(ground, picture, camera, scale, first, last);
    }

    protected override void OnCreated() => Object.Tag = SceneTag;

    protected override void OnEnabled() => Host.Stage.Add(this);

    protected override void OnDisabled() => Host.Stage.Remove(this);

    protected override void OnAnimate()
    {
        if (State == null)
            return;
        _untilLook -= Host.FrameTime;
        if (_untilLook <= 0)
        {
            _untilLook = LookGap;
            FindGoals(State);
        }
        var share = _drawn ? Math.Min(Response * Host.FrameTime, 1) : 1;
        for (var i = 0; i < _cover.Length; i++)
            _cover[i] += (_goals[i] - _cover[i]) * share;
        _drawn = true;
    }

    private static int Kind(int column, int row) => Math.Abs(column * 7 + row * 5) % 3;

    private static Vector2 Place(int column, int row) => Corner + new Vector2(column + row % 2 * 0.5f, row) * Gap;

    private float Cover(int column, int row) => _cover[Math.Min(row, Rows - 1) * Columns + Math.Clamp(column, 0, Columns - 1)] * Remaining(row);

    /// <summary>How much of a row has not lifted yet. Whole clouds go one after the other: if all became thinner at once, each would be seen through the next.</summary>
    private float Remaining(float row) => Math.Clamp(1 + (Math.Min(row, Rows - 1) - Lift * (Rows + Hem)) / Hem, 0, 1);

    /// <summary>Bilinear interpolation between the values of the clouds around a point.</summary>
    private static float Read(float[] values, Vector3 point)
    {
        var place = (new Vector2(point.X, point.Z) - Corner) / Gap;
        var (column, row) = (Math.Clamp((int)place.X, 0, Columns - 2), Math.Clamp((int)place.Y, 0, Rows - 2));
        var (x, y) = (Math.Clamp(place.X - column, 0, 1), Math.Clamp(place.Y - row, 0, 1));
        var first = row * Columns + column;
        return float.Lerp(float.Lerp(values[first], values[first + 1], x), float.Lerp(values[first + Columns], values[first + Columns + 1], x), y);
    }

    /// <summary>Edge detection: whether a cloud lies at the border of the fog, from 0 to 1.</summary>
    private float Edge(int column, int row)
    {
        var own = Cover(column, row);
        if (own <= Thinnest)
            return 0;
        var (below, above) = (Math.Max(row - 1, 0), row + 1);
        var least = Math.Min(Math.Min(Cover(column - 1, row), Cover(column + 1, row)), Math.Min(Math.Min(Cover(column - 1, below), Cover(column + 1, below)), Math.Min(Cover(column, below), Cover(column, above))));
        return Math.Clamp((1 - least) * 1.5f, 0, 1);
    }

    private void Add(DrawList picture, Camera camera, float scale, Sprite sprite, int column, int row, float size, float opacity)
    {
        var cover = Math.Clamp((Cover(column, row) - Thinnest) / (1 - Thinnest), 0, 1);
        if (cover <= 0)
            return;
        var place = Place(column, row);
        var phase = column * 2.4f + row * 1.7f;
        var sway = new Vector2(MathF.Sin((float)Host.Time * 0.4f + phase), MathF.Sin((float)Host.Time * 0.3f + phase * 2)) * 0.14f;
        var centre = camera.Project(new Vector3(place.X + sway.X, 0, place.Y + sway.Y), scale);
        var half = sprite.Size * (scale * size * float.Lerp(0.5f, 1, cover) / 2);
        // The last of a row would look like beads if they only shrank.
        picture.Add(sprite.Page, new Box(centre - half, centre + half), sprite.Area, DrawList.Pack(Color.White, opacity * Intensity * Math.Min(cover * 4, 1)));
    }

    private void DrawGround(SpriteRenderer land, DrawList picture, Camera camera, float scale, int first, int last)
    {
        if (land.Sprite is not { } ground)
            return;
        Span<uint> colors = stackalloc uint[4];
        var foot = camera.Project(land.Object.Position, scale);
        var low = foot - new Vector2(ground.Origin.X, ground.Pixels.Size.Y - ground.Origin.Y) / ground.Unit * scale;
        var whole = new Box(low, low + ground.Size * scale);
        var seen = whole.Intersect(picture.Frame);
        if (seen.Empty)
            return;
        for (var row = 0; row < Rows - 1; row++)
        {
            for (var column = first; column < last; column++)
            {
                var (near, far) = (Corner + new Vector2(column, row) * Gap, Corner + new Vector2(column + 1, row + 1) * Gap);
                var place = new Box(camera.Project(new Vector3(near.X, 0, near.Y), scale), camera.Project(new Vector3(far.X, 0, far.Y), scale)).Intersect(seen);
                if (place.Empty)
                    continue;
                colors[0] = Shimmer(column, row + 1);
                colors[1] = Shimmer(column + 1, row + 1);
                colors[2] = Shimmer(column, row);
                colors[3] = Shimmer(column + 1, row);
                if ((colors[0] | colors[1] | colors[2] | colors[3]) == 0)
                    continue;
                var (from, to) = ((place.Min - whole.Min) / whole.Size, (place.Max - whole.Min) / whole.Size);
                picture.Add(ground.Page, place, new Box(ground.Area.At(new Vector2(from.X, 1 - to.Y)), ground.Area.At(new Vector2(to.X, 1 - from.Y))), colors);
            }
        }
    }

    private uint Shimmer(int column, int row)
    {
        var shown = Math.Clamp((GroundEnd - Corner.Y - row * Gap.Y) / Gap.Y, 0, 1);
        return DrawList.Pack(Color.White, _shimmer * shown * Cover(column, row) * Intensity);
    }

    private void FindGoals(State state)
    {
        Array.Fill(_goals, 1);
        foreach (var observer in state.Get<IHasFieldOfView>())
        {
            if (observer.Team == Team.Home && observer is IPositionable positioned)
                Open(positioned.Position, observer.FieldOfView);
        }
        OpenSides();
        OpenLonely();
        // Clouds behind a castle would cover its towers.
        foreach (var castle in state.Get<CastleEntity>())
        {
            if (Read(_goals, castle.Position) < 0.5f)
                Open(castle.Position + CastleTowers, CastleWidth);
        }
        foreach (var wall in state.Get<CastleWallEntity>())
        {
            if (Read(_goals, wall.Position) < 0.5f)
                Open(wall.Position + CastleTowers / 2, CastleWidth);
        }
    }

    /// <summary>Extends the near edge of the fog to the ends of the window: a patch that is left between would become a band.</summary>
    private void OpenSides()
    {
        for (var row = Rows - 2; row >= 0; row--)
        {
            for (var column = 0; column < Columns; column++)
            {
                if (Math.Abs(Corner.X + column * Gap.X) > Utils.WorldBounds.Max.X + Gap.X / 2)
                    _goals[row * Columns + column] = Math.Min(_goals[row * Columns + column], _goals[(row + 1) * Columns + column]);
            }
        }
    }

    /// <summary>Removes isolated clouds: one or two before the others would look like a stain, and a row of them like beads.</summary>
    private void OpenLonely()
    {
        for (var row = Rows - 2; row >= 0; row--)
        {
            for (var column = 0; column < Columns; column++)
            {
                ref var goal = ref _goals[row * Columns + column];
                if (goal > 0 && CountAround(column, row) < 2)
                    goal = 0;
            }
        }
    }

    private int CountAround(int column, int row)
    {
        var (first, last) = (Math.Max(column - 1, 0), Math.Min(column + 1, Columns - 1));
        var count = -1;
        for (var near = Math.Max(row - 1, 0); near <= row + 1; near++)
        {
            for (var beside = first; beside <= last; beside++)
                count += _goals[near * Columns + beside] > 0 ? 1 : 0;
        }
        return count;
    }

    private void Open(Vector3 point, float radius)
    {
        var place = new Vector2(point.X, point.Z);
        for (var row = 0; row < Rows; row++)
        {
            for (var column = 0; column < Columns; column++)
            {
                // Clamped: the sea is covered as the beach before it is.
                var cloud = Vector2.Clamp(Place(column, row), Utils.WorldBounds.Min, Utils.WorldBounds.Max);
                var beyond = Vector2.Distance(cloud, place) - radius;
                var cover = Math.Clamp((beyond - Inner) / (Outer - Inner), 0, 1);
                ref var goal = ref _goals[row * Columns + column];
                goal = Math.Min(goal, cover < MinCloudSize ? 0 : cover);
            }
        }
    }
}
