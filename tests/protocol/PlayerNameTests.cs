/*
 * Checks PlayerName.IsValid with names it must accept and names it must reject.
 */
using Taloran.Shared.Util;

namespace Taloran.Protocol.Tests;

public sealed class PlayerNameTests
{
    /// <summary>
    /// Zero-width joiners and non-joiners are allowed here because Persian and Hindi spelling uses
    /// them between letters.
    /// </summary>
    [Theory]
    [InlineData("Bob")]
    [InlineData("Brave Knight 7")]
    [InlineData("Åsa-Köln")]
    [InlineData("محمد علي")]
    [InlineData("می\u200cخواهم")]
    [InlineData("שלום עליכם")]
    [InlineData("विक्रमादित्य")]
    [InlineData("क्\u200dषमा")]
    [InlineData("소나무")]
    [InlineData("Rex ⚔️👑")]
    public void Player_name_can_be_written_in_any_language(string name) => Assert.True(PlayerName.IsValid(name));

    /// <summary>
    /// The same joiner is rejected between Latin letters or at the end. Trailing spaces do not help
    /// "a   " reach the minimum length.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("ab")]
    [InlineData("a   ")]
    [InlineData("sixteen letters!")]
    [InlineData("    ")]
    [InlineData("\u3164\u3164\u3164")]
    [InlineData("\u200d\u200d\u200d")]
    [InlineData("...")]
    [InlineData("Bob\u202eevil")]
    [InlineData("Bob\u2067evil")]
    [InlineData("\u200fBob")]
    [InlineData("B\u200dob")]
    [InlineData("محمد\u200d")]
    [InlineData("Bob\nBob")]
    [InlineData("Bob\ud83d")]
    public void Player_name_is_invalid_if_it_is_too_short_too_long_or_misleading(string? name) => Assert.False(PlayerName.IsValid(name));
}
