using Engine.Content;

namespace Taloran.Art;

/// <summary>Checks names from the command line.</summary>
internal static class Names
{
    /// <summary>Returns the names. Throws an exception if one of them is unknown.</summary>
    public static string[] Require(string[] names, IEnumerable<string> known)
    {
        if (names.Except(known).FirstOrDefault() is not { } unknown)
            return names;
        var guess = Spelling.Suggest(unknown, known);
        throw new ArgumentException($"There is no '{unknown}'{(guess == "." ? $" among {string.Join(", ", known)}." : guess)}");
    }
}
