namespace Orvalis.Platform.Economy;

/// <summary>Fetches the catalogue, without a cache.</summary>
internal sealed class StoreConfigurationProvider(StoreServer server)
{
    public async Task<Result<StoreContent>> RequestStoreContent() =>
        (await server.Call(StoreEndpoints.GetStoreContent, null)).Select(static response => response.StoreContent.ToStoreContent());
}
