using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Logging;

namespace Engine.Tests;

public sealed class TextRenderingTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    private static readonly Color Ground = Color.Parse("#9dbba0");

    [PictureFact]
    public void Text_is_drawn_over_its_background()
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
                Markup = "Running text wraps where a line is full, and <color=#B4531C>the word that matters</color> has a colour. Größe, Ωμέγα, Привет: the typeface knows more than English.",
                Size = 25,
                Wraps = true,
                LineHeight = 1.3f,
                Weight = FontWeight.Medium,
                Align = Anchor.TopLeft,
                Color = Color.Parse("#4A2E1C"),
            });
        });

        var screenshot = studio.TakeScreenshot(host);

        Assert.Equal(Ground.ToString(), screenshot[5, 5].ToString());
        Assert.Contains(Enumerable.Range(0, 750), x => screenshot[x, 1334 - 100] == Color.White);
    }

    [PictureFact]
    public void Names_in_non_Latin_scripts_are_laid_out_correctly()
    {
        using var host = new EngineHost(new HostSettings { Log = new Log(null) });
        var errors = new List<string>();
        host.Log.Received += entry => errors.Add(entry.Text);
        host.Build("Page", page =>
        {
            page.Add<Canvas>();
            page.Add(new Image { Color = Ground });
            page.Rectangle!.Stretch();
            var y = -40f;
            foreach (var name in new[] { "龍之戰士", "さくらカフェ", "한국어 이름", "مرحبا لا (12) محمد", "สวัสดีครับ", "हिन्दी किरण", "Ünal 王 42", "😀 \uD83D" })
            {
                Add(page, y, 60, new Text { Content = name, Size = 60, Outline = 5, Drop = 4 });
                y -= 90;
                Add(page, y, 30, new Text { Content = name, Size = 27, Weight = FontWeight.Medium });
                y -= 60;
            }
        });

        studio.TakeScreenshot(host);

        Assert.Empty(errors);
        // CI installs a font with these characters. Other computers may not have one.
        if (Environment.GetEnvironmentVariable("CI") != "true" && Fonts.FindFor('م', Fonts.Of(FontWeight.Heavy)) == null)
            return;
        // Letters are joined, two can form one glyph, accents take no space, and Thai vowels are above their consonant.
        Assert.NotEqual(Set("م")[0].Glyph, Set("مح")[1].Glyph);
        Assert.Equal(1, Set("لا").Lines[0].End);
        Assert.True(Set("क्ष").Extent.X < Set("क").Extent.X + Set("ष").Extent.X);
        Assert.Equal(Set("שלום").Extent.X, Set("שָׁלוֹם").Extent.X);
        Assert.Equal(Set("ท").Extent.X, Set("ที่").Extent.X);

        static TextLayout Set(string text)
        {
            var layout = new TextLayout();
            layout.Update(text, new TextStyle(Fonts.Of(FontWeight.Heavy), 20, 20), default);
            return layout;
        }
    }

    private static void Add(SceneObject page, float y, float height, Text text)
    {
        var line = page.CreateChild("Line");
        line.Add(text);
        var area = line.Rectangle!;
        area.Anchor = Anchor.Top;
        area.Offset = new Vector2(0, y);
        area.Size = new Vector2(690, height);
    }
}
