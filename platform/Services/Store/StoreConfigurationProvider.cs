namespace Orvalis.Platform.Economy;

/// <summary>Always fetches the catalogue from the server.</summary>
internal sealed class StoreConfigurationProvider(StoreServer server)
{
    public async Task<Result<StoreContent>> RequestStoreContent() =>
        (await server.Call(StoreEndpoints.GetStoreContent, null)).Select(static response => response.StoreContent.ToStoreContent());
}
