using Engine.Content;

namespace Taloran.Art;

/// <summary>Checks what somebody asks for by name.</summary>
internal static class Names
{
    /// <summary>Answers the names; fails when one of them is not known.</summary>
    public static string[] Require(string[] names, IEnumerable<string> known)
    {
        if (names.Except(known).FirstOrDefault() is not { } unknown)
            return names;
        var guess = Spelling.Suggest(unknown, known);
        throw new ArgumentException($"There is no '{unknown}'{(guess == "." ? $" among {string.Join(", ", known)}." : guess)}");
    }
}
