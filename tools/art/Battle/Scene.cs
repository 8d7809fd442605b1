/*
 * Composes a still picture of a battle from the sprite atlases and saves it as a PNG. Show drives
 * the steps: the constructor paints the ground and terrains straight onto the canvas, the Add
 * methods only queue objects, and Draw then paints the queue, effects and fog on top. The order
 * matters, because later drawing covers earlier drawing and the snapshot must come last. Positions
 * are in world units on the ground, with larger Y farther from the viewer; ToScreen converts them
 * to pixels.
 */
using System.Numerics;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Field;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Draws an example of a battle with the generated sprites, at the size that they have in the game.</summary>
public sealed class Scene
{
    private const int Width = 750, Height = 1334;
    private const float Unit = 61.57f;

    private readonly AtlasReader _art;
    private readonly SKCanvas _canvas;
    private readonly string _skinPrefix;
    /// <summary>
    /// Filled by AddObject with the side already put into the name. Draw goes through it twice,
    /// once for shadows and once for sprites.
    /// </summary>
    private readonly List<(string Name, string Shadow, Vector2 At)> _objects = [];

    private Scene(SKCanvas canvas, Map map)
    {
        _canvas = canvas;
        _skinPrefix = map.Skin == Skin.Common ? "" : map.Skin.Name + "_";
        string[] skinAtlas = map.Skin == Skin.Common ? [] : [map.Skin.Name];
        _art = new AtlasReader([.. Troops.Actor.All.Select(a => a.Name), "buildings", "field", "shadows", .. skinAtlas]);
        var ground = Ground.Paint(map);
        using (var image = SKImage.FromBitmap(ground.Pixels))
        {
            // The ground is painted at BattleModel.Unit pixels per world unit, so it is scaled to
            // the scene's unit and shifted until its origin falls on world position (0, 0), the
            // middle of the bottom edge.
            var (scale, at) = (Unit / BattleModel.Unit, ToScreen(default));
            var target = SKRect.Create(at.X - ground.Origin.X * scale, at.Y - ground.Origin.Y * scale, image.Width * scale, image.Height * scale);
            canvas.DrawImage(image, target, new SKSamplingOptions(SKFilterMode.Linear));
        }

        for (var i = map.Terrains.Length - 1; i >= 0; i--)
        {
            DrawSprite($"{_skinPrefix}terrain_{i % 3}", map.Terrains[i]);
            // Terrains with Y from 16 to 18 belong to neither side and get no coloured overlay.
            if (map.Terrains[i].Y < 16)
                DrawSprite("terrain_home", map.Terrains[i]);
            else if (map.Terrains[i].Y > 18)
                DrawSprite("terrain_visitor", map.Terrains[i]);
        }
    }

    /// <param name="skin">The skin to show instead of the map's own, or null.</param>
    public static void Show(string name, string? skin)
    {
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        // Throws if no map, or more than one, has this name. An unknown skin, by contrast, falls
        // back to the map's own.
        var map = Map.All.Single(m => m.Name == name);
        map = map with { Skin = Skin.All.SingleOrDefault(s => s.Name == skin) ?? map.Skin };
        var scene = new Scene(surface.Canvas, map);
        scene.AddBuildings(map);
        // The fight takes place at the last terrain if it lies exactly on the middle line,
        // otherwise at the centre of that line.
        scene.AddTroops(map.Terrains[^1].Y == 17.25f ? map.Terrains[^1] : new(0, 17.25f));
        scene.Draw();

        using var image = surface.Snapshot();
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        var path = Path.Combine(Folders.Pictures, $"scene_{name}_{map.Skin.Name}.png");
        AtomicFile.Write(path, data.SaveTo);
        Console.WriteLine(path);
    }

    /// <summary>
    /// Screen Y counts from the top, so depth and height are subtracted. Position (0, 17.25) on the
    /// ground becomes about (375, 725).
    /// </summary>
    private static SKPoint ToScreen(Vector2 at, float height = 0) => new(Width / 2f + at.X * Unit, Height - (at.Y * View.Depth + height * View.Height) * Unit);

    private void DrawSprite(string name, Vector2 at, float height = 0)
    {
        var place = ToScreen(at, height);
        _art.Draw(_canvas, name, place.X, place.Y, Unit);
    }

    /// <param name="name">The name of the sprite, with a * in place of the side.</param>
    private void AddObject(string name, Side side, Vector2 at) => _objects.Add((new BattleModel(name, null!).NameFor(side), name.Replace("*", "shadow"), at));

    private void AddBuildings(Map map)
    {
        AddObject("castle_*_right_0", Side.Home, new(-3.9f, 3.8f));
        AddObject("wall_*_right_0", Side.Home, new(-2.9f, 4.1f));
        AddObject("castle_*_left_1", Side.Visitor, new(3.9f, 30.7f));
        AddObject("wall_*_left_0", Side.Visitor, new(2.9f, 30.4f));
        var troops = Actor.All.OfType<Troop>().Select(t => t.Name).ToArray();
        var troopIndex = 0;
        // Leaves the middle line free for the troops. The exact comparison works because 17.25 has
        // an exact float representation.
        foreach (var terrain in map.Terrains.Where(p => p.Y != 17.25f))
        {
            var side = terrain.Y < 17.25f ? Side.Home : Side.Visitor;
            AddObject($"{troops[troopIndex++ % troops.Length]}_barrack_*_right", side, terrain + new Vector2(-1.2f, .5f));
            AddObject($"{troops[troopIndex++ % troops.Length]}_barrack_*_left", side, terrain + new Vector2(1.2f, .5f));
            var middle = terrain + new Vector2(0, 1.25f);
            // The index has advanced by two for this terrain, so it is even here: the first four
            // terrains get a mining camp, a watchtower, a ballista and a flag, then the cycle
            // repeats.
            var building = (troopIndex % 8) switch { 2 => "miningcamp_*_right_3", 4 => "watchtower_*", 6 => "ballista_*_idle_045_0", _ => "flag_*_1" };
            AddObject(building, side, middle);
        }
    }

    /// <summary>
    /// Apart from the last formation, which stands at a fixed place near the home castle, home
    /// troops are placed below the middle and visitors above it, so the two sides face each other.
    /// </summary>
    private void AddTroops(Vector2 middle)
    {
        AddFormation("shieldbearer", Side.Home, middle + new Vector2(-.2f, -.45f), 3, "attack_067", .88f);
        AddFormation("swordsman", Side.Home, middle + new Vector2(-.2f, -1.75f), 4, "walk_067", .74f);
        AddFormation("archer", Side.Home, middle + new Vector2(-.2f, -3.2f), 4, "attack_067", .78f);
        AddFormation("spearman", Side.Visitor, middle + new Vector2(-.45f, 1.42f), 4, "attack_292", .80f);
        AddFormation("champion", Side.Visitor, middle + new Vector2(1.8f, .8f), 1, "attack_315", 1);
        AddFormation("archer", Side.Visitor, middle + new Vector2(0, 3.15f), 4, "attack_270", .80f);
        AddFormation("outrider", Side.Home, middle + new Vector2(-3.6f, -.8f), 3, "walk_067", .95f);
        AddFormation("catapult", Side.Home, middle + new Vector2(-3, -5.6f), 2, "attack_067", 1.25f);
        AddFormation("trebuchet", Side.Home, middle + new Vector2(3.2f, -5.2f), 1, "attack_067", 1.25f);
        AddFormation("sapper", Side.Visitor, middle + new Vector2(3.4f, 2.5f), 3, "walk_292", .9f);
        AddFormation("swordsman", Side.Visitor, middle + new Vector2(3, 5.6f), 4, "walk_270", .7f);
        AddFormation("swordsman", Side.Home, new(-1.25f, 4.3f), 4, "idle_045", .66f);
    }

    private void AddFormation(string troop, Side side, Vector2 at, int count, string clip, float gap)
    {
        var frames = troop == "sapper" && clip[0] == 'a' ? 4 : 6;
        for (var i = 0; i < count; i++)
        {
            // Puts neighbours out of step. Idle troops alternate between frames 0 and 1; with six
            // frames, the others show 1, 3, 5, 1 and so on.
            var frame = clip[0] == 'i' ? i % 2 : (i * 2 + 1) % frames;
            // Centres the row on the position and staggers it in depth. Four troops with a gap of
            // .8 stand at -1.2, -.4, .4 and 1.2, alternately .1 nearer and .1 farther.
            AddObject($"{troop}_*_{clip}_{frame}", side, at + new Vector2((i - (count - 1) / 2f) * gap, i % 2 * .2f - .1f));
        }
    }

    private void Draw()
    {
        // All shadows come first so that none falls on top of a sprite.
        foreach (var (_, shadow, at) in _objects)
            DrawSprite(shadow, at);
        // Painting from far to near lets closer objects overlap those behind. Each pennant follows
        // its building at once, so that nearer objects can cover it too. The sort is stable:
        // objects at the same Y keep the order in which they were added.
        foreach (var (name, _, at) in _objects.OrderByDescending(s => s.At.Y))
        {
            DrawSprite(name.StartsWith("castle") || name.StartsWith("wall") ? _skinPrefix + name : name, at);
            var pennant = name.Contains("visitor") ? "pennant_visitor_2" : "pennant_home_4";
            if (name.StartsWith("castle"))
                DrawSprite(pennant, at, 1.95f);
            else if (name.StartsWith("watchtower"))
                DrawSprite(pennant, at, 2.45f);
        }

        DrawSprite("hit_1", new(-.5f, 17.6f), .6f);
        DrawSprite("hit_2", new(.6f, 17.6f), .55f);
        DrawSprite("stone", new(-2.2f, 15), 2);
        // Four rows of ten clouds cover the far end, from a Y of about 36.5 down to 32. Odd rows
        // are shifted sideways, the sine varies the depth by up to .3, and the nearest row uses
        // the edge sprites.
        for (var i = 0; i < 40; i++)
        {
            var (row, column) = (i / 10, i % 10);
            var at = new Vector2(-6 + column * 1.35f + row % 2 * .6f, 36.5f - row * 1.5f + MathF.Sin(i * 2f) * .3f);
            DrawSprite(row == 3 ? $"fog_edge_{i % 3}" : $"fog_{i % 3}", at);
        }
    }
}
