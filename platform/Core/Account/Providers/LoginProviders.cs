/*
 * Assembles the table in which a login provider is found by its type. Five types are present in
 * every build, while DeviceId and Test depend on BuildSettings.
 */
using Engine;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.UserAcquisition;
using Qel.Modules.Device;

namespace Orvalis.Platform.Account.Providers;

internal static class LoginProviders
{
    /// <summary>Creates the login providers of this build, with null objects for those that do not exist on this system.</summary>
    public static IReadOnlyDictionary<ProviderType, ILoginProvider> Create(
        EngineHost host,
        string folder,
        IFacebook facebook,
        ITrackingTransparency tracking,
        IPlatformLogger logger,
        IPlatformIdentification identification,
        PlatformAccountManagerOptions options)
    {
        // Creating these objects has side effects: DummyProvider reads its file and
        // FacebookProvider starts the SDK's initialization. A second call to Create would repeat
        // both.
        var providers = new Dictionary<ProviderType, ILoginProvider>
        {
            [ProviderType.Dummy] = new DummyProvider(host, new FilePersistency(Path.Combine(folder, "platform_dummy_provider.json"))),
            [ProviderType.Facebook] = new FacebookProvider(host.Service<FacebookSdk>(), facebook, tracking, logger, options.FacebookInitializationHandler),
            [ProviderType.GameCenter] = new NotAvailableProvider(ProviderType.GameCenter, logger),
            [ProviderType.GooglePlayGames] = new GooglePlayGamesProvider(host.Service<PlayGamesSdk>(), logger),
            [ProviderType.SignInWithApple] = new NotAvailableProvider(ProviderType.SignInWithApple, logger),
        };
        // DeviceId and Test get no null object. Without their build setting the key is missing, so
        // a lookup of these types must allow for that.
        if (BuildSettings.DummyToken is { } token)
            providers[ProviderType.DeviceId] = new DeviceIdProvider(identification, token);
        if (BuildSettings.TestPlayer is { } player)
            providers[ProviderType.Test] = new TestProvider(player);
        return providers;
    }
}
