namespace Orvalis.Platform;

/// <summary>Which project the platform serves, and in which environment.</summary>
public sealed class OrvalisPlatformOptions(string projectId, PlatformEnvironment environment = PlatformEnvironment.Production)
{
    /// <summary>The game's name at the platform's services.</summary>
    public string ProjectId { get; private set; } = projectId;

    /// <summary>Another name of <see cref="ProjectId"/>.</summary>
    public string GameTokenId
    {
        get => ProjectId;
        set => ProjectId = value;
    }

    public PlatformEnvironment Environment { get; } = environment;

    internal bool ShouldSkipAuthentication { get; init; }
}
