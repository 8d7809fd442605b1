using System.Security.Cryptography;
using System.Text;

namespace Taloran.Art;

/// <summary>Hashes the sources of a picture, to tell whether they are still the ones it was made from. Comments do not count.</summary>
public static class Fingerprint
{
    /// <param name="sources">Files and folders of this project, with forward slashes.</param>
    public static string Of(params IEnumerable<string> sources) => OfData("", sources);

    /// <param name="data">What the picture shows besides.</param>
    /// <param name="sources">Files and folders of this project, with forward slashes.</param>
    public static string OfData(string data, IEnumerable<string> sources)
    {
        var text = new StringBuilder(data);
        foreach (var source in sources.Select(s => Path.Combine(Folders.Sources, s)))
        {
            string[] files = Directory.Exists(source) ? Directory.GetFiles(source, "*.cs", SearchOption.AllDirectories) : [source];
            foreach (var file in files.Order(StringComparer.Ordinal))
                text.Append([.. File.ReadLines(file).Where(line => !line.TrimStart().StartsWith("//")).SelectMany(line => line).Where(c => !char.IsWhiteSpace(c))]);
        }

        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text.ToString())))[..16];
    }
}
