namespace Orvalis.Platform.Economy;

/// <summary>Fetches the goods as games want them, and keeps nothing.</summary>
internal sealed class StoreConfigurationProvider(StoreServer server)
{
    public async Task<Result<StoreContent>> RequestStoreContent() =>
        (await server.Ask(StoreEndpoints.GetStoreContent, null)).Select(static answer => answer.StoreContent.Complete());
}
