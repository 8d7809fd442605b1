using Taloran.Client.App;

namespace Taloran.Client.Tests;

public sealed class FormatTests
{
    [Theory]
    [InlineData(59.2, "1m ", "1m", "0:59")]
    [InlineData(3, "3s", "0m", "0:03")]
    [InlineData(303, "5m 3s", "5m", "5:03")]
    [InlineData(3603, "1h 3s", "1h ", "0:03")]
    [InlineData(90_300, "1d 1h 5m ", "1d 1h", "5:00")]
    public void Durations_are_formatted_in_long_and_short_forms(double seconds, string whole, string minutes, string clock)
    {
        var time = TimeSpan.FromSeconds(seconds);
        Assert.Equal((whole, minutes, clock), (TimeUtils.FormatTimeSpan(time), TimeUtils.FormatTimeSpanMinutes(time), TimeUtils.FormatShortTime(time)));
    }

    [Theory]
    [InlineData(12, "12th", "12")]
    [InlineData(22, "22nd", "22")]
    [InlineData(111, "111th", "111")]
    [InlineData(121, "121st", "121")]
    [InlineData(1999, "1999th", "1k")]
    public void Numbers_are_formatted_as_ordinals_like_22nd_and_amounts_like_1k(int number, string place, string amount) =>
        Assert.Equal((place, amount), (StringUtils.PositionString(number), StringUtils.GetCondensedNumberString(number)));

    [Theory]
    [InlineData("Ada #1*", "Ada #1*")]
    [InlineData("a\U0001F44D\U0001F3FDb", "ab")]
    [InlineData("\U0001F468\u200D\U0001F469\u200D\U0001F467x", "x")]
    [InlineData("\U0001F1E7\U0001F1F7 1\uFE0F\u20E3 \u2764\uFE0F\u00A9", "  ")]
    [InlineData("日本 ♜ é", "日本 ♜ é")]
    public void Emojis_are_removed_from_text_but_letters_of_any_script_are_kept(string text, string expected) => Assert.Equal(expected, StringUtils.WithoutEmojis(text));
}
