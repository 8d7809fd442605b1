namespace Engine.Content;

/// <summary>Suggests corrections for misspelt names.</summary>
public static class Spelling
{
    /// <summary>Returns the end of a sentence about an unknown name: a suggestion, or only a full stop if no known name is similar enough.</summary>
    public static string Suggest(string written, IEnumerable<string> known) => FindNearest(written, known) is { } meant ? $"; did you mean '{meant}'?" : ".";

    /// <summary>Returns the most similar known name, or null if none is similar enough.</summary>
    internal static string? FindNearest(string written, IEnumerable<string> known)
    {
        var nearest = known
            .Distinct()
            .Select(name => (Name: name, Distance: GetEditDistance(written.ToUpperInvariant(), name.ToUpperInvariant())))
            .OrderBy(static guess => guess.Distance)
            .FirstOrDefault();
        return nearest.Name != null && nearest.Distance <= Math.Max(1, written.Length / 3) && nearest.Distance < nearest.Name.Length ? nearest.Name : null;
    }

    /// <summary>Damerau-Levenshtein distance: counts letters that are missing, superfluous, wrong or swapped with their neighbour.</summary>
    private static int GetEditDistance(string a, string b)
    {
        var distances = new int[a.Length + 1, b.Length + 1];
        for (var i = 0; i <= a.Length; i++)
        {
            for (var j = 0; j <= b.Length; j++)
            {
                if (i == 0 || j == 0)
                {
                    distances[i, j] = i + j;
                    continue;
                }
                distances[i, j] = Math.Min(Math.Min(distances[i - 1, j], distances[i, j - 1]) + 1, distances[i - 1, j - 1] + (a[i - 1] == b[j - 1] ? 0 : 1));
                if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                    distances[i, j] = Math.Min(distances[i, j], distances[i - 2, j - 2] + 1);
            }
        }
        return distances[a.Length, b.Length];
    }
}
