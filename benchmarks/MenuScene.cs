using System.Numerics;
using Engine;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Benchmarks;

/// <summary>A page with sixty cards, each with a label.</summary>
internal static class MenuScene
{
    private const int Columns = 6;
    private const int Cards = 60;
    private const float Scale = 0.62f;

    private static readonly string[] Kinds = ["swordsman", "archer", "spearman", "champion", "sapper", "trebuchet", "outrider"];
    private static readonly string[] Rarities = ["common", "rare", "epic", "legendary"];

    public static void Build(EngineHost host)
    {
        var atlas = SpriteAtlas.Load(Path.Combine(ContentFolder.Path, "art", "cards.json"));
        host.Build("Ground", page =>
        {
            page.Add<Canvas>();
            page.Add(new Image { Color = Color.Parse("#1F5AA8") });
            page.Rectangle!.Stretch();
            for (var i = 0; i < Cards; i++)
            {
                var card = page.CreateChild("Frame");
                var position = new Vector2(8 + i % Columns * 123, -8 - i / Columns * 132);
                Place(card, position, new Vector2(168, 204), new Image { Sprite = atlas[$"frame_{Rarities[i % 4]}"] });
                card.LocalScale = new Vector3(Scale, Scale, 1);
                Place(card.CreateChild("Picture"), new Vector2(13, 12), default, new Image { Sprite = atlas[$"card_{Kinds[i % Kinds.Length]}"] });
                Place(card.CreateChild("Plate"), new Vector2(13, -129), default, new Image { Sprite = atlas[$"level_{Rarities[i % 4]}"] });
                var text = new Text { Content = $"Lvl {i}", Size = 21, Outline = 2, Drop = 1 };
                Place(card.CreateChild("Text"), new Vector2(13, -129), new Vector2(142, 30), text);
            }
        });
        for (var i = 0; i < 60; i++)
            host.Advance(1 / 60.0);
    }

    private static void Place(SceneObject target, Vector2 offset, Vector2 size, Graphic graphic)
    {
        target.Add(graphic);
        var area = target.Rectangle!;
        area.Anchor = Anchor.TopLeft;
        area.Offset = offset;
        area.Size = size;
        if (size == default)
            ((Image)graphic).UseNativeSize();
    }
}
