using System.Text.RegularExpressions;
using Engine.Content;

namespace Engine.Graphics;

/// <summary>Marks text in which every tag must be valid. Players would see an invalid tag as part of the text.</summary>
public sealed partial class AuthoredMarkupAttribute : AuthoredRuleAttribute
{
    protected override string? Validate(object value)
    {
        var text = (string)value;
        return Tag().Matches(text).FirstOrDefault(tag => !TextLayout.IsColorTag(text, tag.Index)) is { } unknown
            ? $"'{unknown.Value}' is not a valid tag; to colour text, write <color=#ff8800>…</color>."
            : null;
    }

    [GeneratedRegex("</?[A-Za-z][^<>]*>?")]
    private static partial Regex Tag();
}
