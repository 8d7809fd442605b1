namespace Orvalis.Platform;

/// <summary>Which project and environment to build the platform for.</summary>
public sealed class OrvalisPlatformOptions(string projectId, PlatformEnvironment environment = PlatformEnvironment.Production)
{
    /// <summary>The game's ID in the platform's services.</summary>
    public string ProjectId { get; private set; } = projectId;

    /// <summary>Another name for <see cref="ProjectId"/>.</summary>
    public string GameTokenId
    {
        get => ProjectId;
        set => ProjectId = value;
    }

    public PlatformEnvironment Environment { get; } = environment;

    internal bool ShouldSkipAuthentication { get; init; }
}
