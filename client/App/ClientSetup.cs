using Engine;
using Engine.Content;
using Qel.Modules.Device;
using Taloran.Client.Data;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Sets up the services that all screens share.</summary>
public static class ClientSetup
{
    /// <summary>Call this before the first screen is created. Further calls for the same host have no effect.</summary>
    public static void Prepare(EngineHost host, ContentLibrary library)
    {
        if (ClientDatasets.Instance.Tips != null!)
            return;
        AssetBundleLibrary.GetInstance().Initialize(library);
        ClientDatasets.Instance.Initialize(library);
        host.Service<PlayMoney>().Products = ClientDatasets.Instance.Orders.Where(static order => order.Price > 0)
            .ToDictionary(static order => order.OrderProductId, static order => new PlayMoneyProduct(order.ProductName, order.Price));
        SceneAudio.Instance.Initialize(host.Instantiate(library.Template("Audio")).Get<AudioComponent>()!);
    }
}
