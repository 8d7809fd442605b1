using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Replicates the properties of the entity on the same object.</summary>
public sealed class NetEntitySync : NetworkState
{
    private Entity _entity = null!;

    /// <summary>Raised on the client when the entity has received its first values.</summary>
    public event Action? ClientStarted;

    /// <summary>The player's team in the simulation.</summary>
    public Team SimulationTeam { get; set; }

    /// <summary>The clock that provides the tick for received values.</summary>
    public INetworkClock? NetworkClock { get; set; }

    public override string AssetId => _entity.EntityData.Hash;

    public override bool Changed => _entity.Properties.Dirty != 0;

    public override void Write(NetworkWriter writer, bool full) => _entity.Properties.Serialize(writer, full);

    public override void MarkSent() => _entity.Properties.ClearDirty(uint.MaxValue);

    public override void Read(NetworkReader reader) =>
        _entity.Properties.Deserialize(reader, SimulationTeam, NetworkClock?.LastReceivedTick ?? 0);

    protected internal override void OnClientStart() => ClientStarted?.Invoke();

    protected override void OnCreated() => _entity = Require<Entity>();
}
