using Engine;
using Engine.Content;

namespace Taloran.Client.Data;

/// <summary>What authors made for the screens alone.</summary>
public sealed class ClientDatasets
{
    /// <summary>The data of the current host, there once <see cref="Initialize"/> was called.</summary>
    public static ClientDatasets Instance => EngineHost.Current!.Service<ClientDatasets>();

    public TipDataset Tips { get; private set; } = null!;

    public FlagDataset Flags { get; private set; } = null!;

    public ArenaDataset Arenas { get; private set; } = null!;

    public ChestDataset Chests { get; private set; } = null!;

    public OrderDataset Orders { get; private set; } = null!;

    public RarityDataset Rarities { get; private set; } = null!;

    public void Initialize(ContentLibrary library)
    {
        Tips = new TipDataset(library.All<TipData>().SelectMany(static tips => tips.Texts));
        Flags = new FlagDataset(library.All<FlagData>());
        Arenas = new ArenaDataset(library.All<ArenaInfoData>());
        Chests = new ChestDataset(library.All<ChestData>());
        Orders = new OrderDataset(library.All<OrderInfoData>());
        Rarities = new RarityDataset(library.All<RarityLook>());
    }
}
