using Engine;
using Engine.Services;
using Orvalis.Platform;

namespace Taloran.Client.App;

/// <summary>Creates the platform's services that the game uses and provides access to them.</summary>
public static class PlatformManager
{
    private const string ProjectId = "brambletaloran";

    /// <summary>The services. Null before <see cref="Initialize"/> and after <see cref="Dispose"/>.</summary>
    public static IOrvalisPlatform? Platform
    {
        get => EngineHost.Current!.Service<Slot<IOrvalisPlatform>>().Value;
        private set => EngineHost.Current!.Service<Slot<IOrvalisPlatform>>().Value = value;
    }

    /// <param name="playerId">The player's public id, or an empty string if there is none yet.</param>
    public static void Initialize(string playerId)
    {
        var builder = new OrvalisPlatformBuilder(new OrvalisPlatformOptions(ProjectId, Environments.Env.PlatformEnvironment))
            .WithSingular()
            .WithConfiguration(new ConfigurationOptions(DisableFetchOnInit: true));
        if (playerId.Length > 0)
            builder.WithPlayer(playerId);
        Platform = builder.Build();
    }

    public static void Dispose()
    {
        Platform?.Dispose();
        Platform = null;
    }
}
