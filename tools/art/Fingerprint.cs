using System.Security.Cryptography;
using System.Text;

namespace Taloran.Art;

/// <summary>Hashes the sources of an image, to detect changes since it was generated. White space and comment lines do not count.</summary>
public static class Fingerprint
{
    /// <param name="sources">Files and folders in this project, with forward slashes.</param>
    public static string Of(params IEnumerable<string> sources) => OfData("", sources);

    /// <param name="data">Other data that the image depends on.</param>
    /// <param name="sources">Files and folders in this project, with forward slashes.</param>
    public static string OfData(string data, IEnumerable<string> sources)
    {
        var text = new StringBuilder(data);
        foreach (var source in sources.Select(s => Path.Combine(Folders.Sources, s)))
        {
            string[] files = Directory.Exists(source) ? Directory.GetFiles(source, "*.cs", SearchOption.AllDirectories) : [source];
            // The same order on Windows, where paths contain backslashes.
            foreach (var file in files.OrderBy(static file => file.Replace('\\', '/'), StringComparer.Ordinal))
            {
                var code = File.ReadLines(file).Where(line => !line.TrimStart().StartsWith("//"));
                text.Append([.. code.SelectMany(line => line).Where(c => !char.IsWhiteSpace(c))]);
            }
        }

        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text.ToString())))[..16];
    }
}
