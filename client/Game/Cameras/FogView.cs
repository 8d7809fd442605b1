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

namespace Taloran.Client.Game.Cameras;

/// <summary>Fog of war: covers with clouds what the player's side does not see. The ground shimmers through them.</summary>
public sealed class FogView : Component, IStaged
{
    private const string SceneTag = "Fog";

    // How deep into the field the ground is seen through the fog: its picture ends there.
    private const float GroundEnd = 39.6f;

    // Seconds from one look at what a side sees to the next.
    private const float LookGap = 0.1f;

    // How many rows of clouds go at the same time while the fog lifts.
    private const float Hem = 2;

    [Authored] private Sprite[] _clouds = [];
    [Authored] private Sprite[] _edges = [];
    [Authored] private Sprite _shade = null!;
    [Authored] private SpriteRenderer[] _grounds = [];

    /// <summary>How much of the ground is seen through the clouds.</summary>
    [Authored] private float _shimmer;

    private readonly FogBank _bank = new();
    private float _untilLook;
    private float _revealedLift;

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
    public float CoverAt(Vector3 point) => Intensity * CloudsAt(point);

    /// <summary>Whether a point lies below clouds, however thick these are.</summary>
    public bool Covers(Vector3 point) => CloudsAt(point) >= 0.5f;

    void IStaged.Draw(DrawList picture, Camera camera, float scale)
    {
        if (Intensity <= 0 || Lift >= 1)
            return;
        // Stretched: the outermost clouds go on to the ends of the window, whatever its shape.
        var seen = picture.Frame.Size / scale;
        var beyond = (int)Math.Ceiling(Math.Max(seen.X / 2 + FogBank.Corner.X, 0) / FogBank.Gap.X) + 1;
        var (first, last) = (-beyond, FogBank.Columns + beyond);
        var farthest = Math.Max(FogBank.Rows, (int)Math.Ceiling((seen.Y / FieldView.Depth - FogBank.Corner.Y) / FogBank.Gap.Y) + 1);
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
            _bank.Radius = _clouds[0].Size / 2 / new Vector2(1, FieldView.Depth);
            _bank.Update(State);
        }
        _bank.Drift(Host.FrameTime);
        RevealUnseen(State);
    }

    /// <summary>Keeps what the player's side does not see below the clouds until these have lifted, even when there is no fog of war any more.</summary>
    private void RevealUnseen(State state)
    {
        var moves = Lift != _revealedLift;
        _revealedLift = Lift;
        foreach (var thing in state.Get<IHasVisibility>())
        {
            if ((moves || thing.Object.ActiveSelf) && !thing.VisibleBy(Team.Home) && !thing.AlwaysVisible && !thing.OnWillDestroy.Triggered
                && thing is IPositionable positioned and not TerrainEntity)
                thing.Object.ActiveSelf = !Covers(positioned.Position);
        }
    }

    private static int Kind(int column, int row) => Math.Abs(column * 7 + row * 5) % 3;

    private float CloudsAt(Vector3 point) => _bank.CoverAt(new Vector2(point.X, point.Z)) * Remaining((point.Z - FogBank.Corner.Y) / FogBank.Gap.Y);

    /// <summary>A cloud as far as it has not lifted: it shrinks, and at last becomes thin.</summary>
    private Cloud CloudAt(int column, int row)
    {
        var (cloud, remaining) = (_bank[column, row], Remaining(row));
        return cloud with { Size = cloud.Size * (1 + remaining) / 2, Opacity = cloud.Opacity * Math.Min(remaining * 2, 1) };
    }

    /// <summary>How much of a row has not lifted yet. Whole clouds go one after the other: if all became thinner at once, each would be seen through the next.</summary>
    private float Remaining(float row) => Math.Clamp(1 + (Math.Min(row, FogBank.Rows - 1) - Lift * (FogBank.Rows + Hem)) / Hem, 0, 1);

    /// <summary>Whether a cloud lies at the hem of the fog, from 0 to 1.</summary>
    private float Edge(int column, int row) => CloudAt(column, row) is { Opacity: > 0, Depth: var depth } ? 1 - depth * Remaining(Math.Max(row - 1, 0)) : 0;

    private void Add(DrawList picture, Camera camera, float scale, Sprite sprite, int column, int row, float size, float opacity)
    {
        var cloud = CloudAt(column, row);
        if (cloud.Opacity <= 0)
            return;
        var place = _bank.PlaceOf(column, row);
        var phase = column * 2.4f + row * 1.7f;
        var sway = new Vector2(MathF.Sin((float)Host.Time * 0.4f + phase), MathF.Sin((float)Host.Time * 0.3f + phase * 2)) * 0.14f;
        var centre = camera.Project(new Vector3(place.X + sway.X, 0, place.Y + sway.Y), scale);
        var half = sprite.Size * (scale * size * cloud.Size / 2);
        picture.Add(sprite.Page, new Box(centre - half, centre + half), sprite.Area, DrawList.Pack(Color.White, opacity * Intensity * cloud.Opacity));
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
        for (var row = 0; row < FogBank.Rows - 1; row++)
        {
            for (var column = first; column < last; column++)
            {
                var (near, far) = (FogBank.Corner + new Vector2(column, row) * FogBank.Gap, FogBank.Corner + new Vector2(column + 1, row + 1) * FogBank.Gap);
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
        var shown = Math.Clamp((GroundEnd - FogBank.Corner.Y - row * FogBank.Gap.Y) / FogBank.Gap.Y, 0, 1);
        var cloud = CloudAt(column, row);
        return DrawList.Pack(Color.White, _shimmer * shown * cloud.Opacity * cloud.Depth * Intensity);
    }
}
