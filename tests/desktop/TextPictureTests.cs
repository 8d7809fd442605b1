using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tests;

[Collection("Pictures")]
public sealed class TextPictureTests(StudioFixture studio)
{
    private static readonly Color Ground = Color.Parse("#9dbba0");

    [PictureFact]
    public void Texts_in_all_their_sizes()
    {
        using var host = new EngineHost();
        host.Build("Page", page =>
        {
            page.Add<Canvas>();
            page.Add(new Image { Color = Ground });
            page.Rectangle!.Stretch();
            var y = -40f;
            foreach (var (size, border, drop) in new[] { (124f, 12f, 9f), (82, 7, 6), (60, 5, 4), (44, 4, 3), (36, 3, 2), (27, 2, 1.5f), (20, 2, 1) })
            {
                Add(page, y, size, new Text { Content = "WAR TIME! 12 480", Size = size, Outline = border, Drop = drop });
                y -= size + 20;
            }
            Add(page, y, 180, new Text
            {
                Content = "Running text wraps where a line is full, and <color=#B4531C>the word that matters</color> has a colour. Größe, Ωμέγα, Привет: the typeface knows more than English.",
                Size = 25,
                Wraps = true,
                LineHeight = 1.3f,
                Weight = FontWeight.Medium,
                Align = Anchor.TopLeft,
                Color = Color.Parse("#4A2E1C"),
            });
        });

        var picture = studio.Take(host);

        Assert.Equal(Ground.ToString(), picture[5, 5].ToString());
        Assert.Contains(Enumerable.Range(0, 750), x => picture[x, 1334 - 100] == Color.White);
    }

    private static void Add(SceneObject page, float y, float height, Text text)
    {
        var line = page.CreateChild("Line");
        line.Add(text);
        line.Rectangle!.Anchor = Anchor.Top;
        line.Rectangle.Offset = new Vector2(0, y);
        line.Rectangle.Size = new Vector2(690, height);
    }
}
