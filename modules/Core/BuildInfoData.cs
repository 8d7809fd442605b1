using Engine;
using Engine.Services;

namespace Qel;

/// <summary>Data that is stored with a build as text: a heading, followed by a line like "name: value" for each entry.</summary>
public sealed class BuildInfoData
{
    private const string Heading = "[BuildInfo]";

    private static readonly string[] Names =
    [
        nameof(AppVersion), nameof(BuildNumber), nameof(BuildDate), nameof(IsRetail),
        nameof(IsEngineDevelopment), nameof(CompanyName), nameof(ProductName),
    ];

    private readonly Dictionary<string, string> _entries = [];

    public BuildInfoData(string content)
    {
        using var lines = new StringReader(content);
        if (lines.ReadLine() != Heading)
            throw new FormatException("Not a BuildInfo");
        while (lines.ReadLine() is { } line)
        {
            if (line.Split(':', 2) is [var name, var value])
                _entries[name] = value.Trim();
        }
        IsRetail = ReadBoolean(nameof(IsRetail));
        IsEngineDevelopment = ReadBoolean(nameof(IsEngineDevelopment));
    }

    /// <summary>Returns the data of the build that a host runs, or null. The host's resources take precedence over the program's folder.</summary>
    public static BuildInfoData? Of(EngineHost host) =>
        (host.Resources.ReadText("BuildInfo") ?? new Resources(AppContext.BaseDirectory).ReadText("BuildInfo")) is { } text ? new BuildInfoData(text) : null;

    public string AppVersion => Read(nameof(AppVersion));

    public string BuildNumber => Read(nameof(BuildNumber));

    public string BuildDate => Read(nameof(BuildDate));

    /// <summary>Whether this build is for players.</summary>
    public bool IsRetail { get; }

    public bool IsEngineDevelopment { get; }

    public string CompanyName => Read(nameof(CompanyName));

    public string ProductName => Read(nameof(ProductName));

    public override string ToString() => string.Join('\n', Names.Select(name => $"{name}: {Read(name)}").Prepend(Heading));

    private string Read(string name) => _entries.GetValueOrDefault(name, "");

    private bool ReadBoolean(string name) => Read(name) is { Length: > 0 } text && bool.Parse(text);
}
