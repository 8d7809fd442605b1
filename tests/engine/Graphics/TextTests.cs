using System.Numerics;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

/// <summary>In these tests, capitals stand for Hebrew letters, which are written from right to left.</summary>
public sealed class TextTests
{
    [Theory]
    [InlineData("ab 12, cd", "ab 12, cd")]
    [InlineData("ABC DE", "ED CBA")]
    [InlineData("ABC 1,250 DE!", "!ED 1,250 CBA")]
    [InlineData("ab AB 1,250 CD!", "ab DC 1,250 BA!")]
    [InlineData("AB cd ef GH", "HG cd ef BA")]
    [InlineData("7 AB", "BA 7")]
    [InlineData("from AB (12)", "from )12( BA")]
    [InlineData("ab (CD) 12", "ab (DC) 12")]
    [InlineData("ab <color=#ff0000>C</color>D", "ab DC")]
    public void Bidirectional_text_is_put_into_display_order(string text, string seen) => Assert.Equal([seen], Read(Layout(text)));

    [Fact]
    public void Right_to_left_text_wraps_in_reading_order_and_is_truncated_on_the_left()
    {
        Assert.Equal(["AAA", "BBB", "12 AA"], Read(Layout("AAA BBB AA 12", "AAA B", wraps: true)));
        Assert.Equal(["ab", "DC", "ef"], Read(Layout("ab CD ef", "ab C", wraps: true)));
        Assert.Equal(["…BBB AAA"], Read(Layout("AAA BBB AA 12", "AAA BBB… ")));
    }

    [Fact]
    public void Numbers_in_text_are_neither_split_across_lines_nor_truncated()
    {
        Assert.Equal(["ab", "12 345", "cd"], Read(Layout("ab 12 345 cd", "ab 12 3", wraps: true)));
        Assert.Equal(["name", "xp: 17"], Read(Layout("name xp: 17", "name xp:", wraps: true)));
        Assert.Equal(["name:", "17"], Read(Layout("name: 17", "name: 1", wraps: true)));
        foreach (var wraps in (bool[])[false, true])
        {
            var number = Layout("+12 345", "+12", wraps);
            Assert.Equal(["+12 345"], Read(number));
            Assert.InRange(number.Size, 7, 12);
        }
    }

    /// <param name="fitted">Text that exactly fills a line, or null if lines have no limit.</param>
    private static TextLayout Layout(string text, string? fitted = null, bool wraps = false)
    {
        var layout = new TextLayout();
        var hebrew = string.Concat(text.Select(static c => char.IsAsciiLetterUpper(c) ? (char)(c - 'A' + 'א') : c));
        layout.Update(hebrew, new TextStyle(Fonts.Of(FontWeight.Heavy), 20, 20, Wraps: wraps), new Vector2(fitted == null ? 0 : Layout(fitted).Extent.X, 0));
        return layout;
    }

    private static IEnumerable<string> Read(TextLayout layout) => layout.Lines.Select(line => string.Concat(Enumerable.Range(line.First, line.End - line.First)
        .Select(i => (char)layout[i].Character)
        .Select(static c => c is >= 'א' and <= 'ת' ? (char)(c - 'א' + 'A') : c)));
}
