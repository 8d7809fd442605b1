using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Benchmarks;

/// <summary>A battlefield on which three hundred troops march, with life bars, dust and fog.</summary>
internal static class Field
{
    private const int Troops = 300;
    private const int Clouds = 60;

    private static readonly string[] Kinds = ["swordsman", "archer", "spearman", "outrider", "shieldbearer", "catapult", "trebuchet", "sapper", "champion"];
    private static readonly string[] Directions = ["000", "022", "045", "067", "090", "270", "292", "315", "338"];

    /// <summary>Builds the field and answers the names of its layers.</summary>
    public static string[] Build(EngineHost host)
    {
        var atlases = SpriteAtlas.LoadAll(Path.Combine(ContentFolder.Path, "art")).ToDictionary(a => a.Name);
        var field = atlases["field"];
        var view = host.Create("Camera");
        view.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(35));
        view.Add(new Camera { Size = 1334 / 61.57f / 2 });
        view.LocalPosition = Vector3.Transform(new Vector3(0, 1334 / 61.57f / 2, -10), view.LocalRotation);

        Add(host.Create("Ground"), atlases["twin_fords"]["ground_twin_fords"], 0);
        var random = new Random(3);
        for (var i = 0; i < Troops; i++)
        {
            var (kind, direction, frame) = (Kinds[i % Kinds.Length], Directions[random.Next(9)], random.Next(6));
            var troop = host.Create("Troop");
            troop.LocalPosition = new Vector3(random.NextSingle() * 11 - 5.5f, 0, random.NextSingle() * 32 + 2);
            troop.Add(new March());
            Add(troop.CreateChild("Shadow"), atlases["shadows"][$"{kind}_shadow_walk_{direction}_{frame}"], 1);
            Add(troop.CreateChild("Body"), atlases[kind][$"{kind}_{(i % 2 == 0 ? "home" : "visitor")}_walk_{direction}_{frame}"], 3);
            var bar = troop.CreateChild("Bar");
            bar.LocalPosition = new Vector3(0, 1.4f, 0);
            Add(bar, field["bar"], 5);
            Add(bar.CreateChild("Filling"), field["bar_fill"], 6).Color = Color.Parse(i % 2 == 0 ? "#279FEE" : "#EE3E27");
            if (i % 10 == 0)
                troop.CreateChild("Dust").Add(new ParticleSystem { Sprites = [.. Enumerable.Range(0, 5).Select(n => field[$"puff_{n}"])], Rate = 10, Loops = true, Velocity = new Vector3(0, 1, 0), Spread = new Vector3(1), Layer = 4 });
        }
        for (var i = 0; i < Clouds; i++)
        {
            var cloud = host.Create("Fog");
            cloud.LocalPosition = new Vector3(i % 10 * 1.2f - 5.4f, 0, 24 + i / 10 * 2);
            Add(cloud, field[$"fog_{i % 2}"], 7).Color = new Color(1, 1, 1, 0.8f);
        }
        return ["Ground", "Shadow", "Body", "Dust", "Bar", "Filling", "Fog"];
    }

    private static SpriteRenderer Add(SceneObject target, Sprite sprite, int layer) => (SpriteRenderer)target.Add(new SpriteRenderer { Sprite = sprite, Layer = layer });

    /// <summary>Moves its object in every frame, as everything in a battle does.</summary>
    private sealed class March : Component
    {
        protected override void OnFrame() => Object.LocalPosition += new Vector3(Host.FrameTime, 0, 0);
    }
}
