using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Actions;

/// <summary>An action that a player sends to the server, with the newest tick that the player had received.</summary>
public abstract class ActionMessage<T> : INetworkMessage
{
    // Far more nodes than any map has. Without a limit, a single order could make the server search the terrains thousands of times.
    private const int MaxNodes = 100;

    public int Id { get; set; }

    public int Tick { get; set; }

    public T Data { get; set; } = default!;

    public void Serialize(NetworkWriter writer)
    {
        writer.WritePackedUInt32((uint)Id);
        writer.WritePackedUInt32((uint)Tick);
        Write(writer, Data);
    }

    public void Deserialize(NetworkReader reader)
    {
        Id = (int)reader.ReadPackedUInt32();
        Tick = (int)reader.ReadPackedUInt32();
        Data = Read(reader);
    }

    protected abstract void Write(NetworkWriter writer, T data);

    protected abstract T Read(NetworkReader reader);

    private protected static void WriteNodes(NetworkWriter writer, string[]? nodes)
    {
        writer.WriteUInt16(checked((ushort)(nodes?.Length ?? 0)));
        foreach (var node in nodes ?? [])
            writer.WriteString(node);
    }

    private protected static string[] ReadNodes(NetworkReader reader)
    {
        var count = reader.ReadUInt16();
        ArgumentOutOfRangeException.ThrowIfGreaterThan<int>(count, MaxNodes);
        var nodes = reader.CreateArray<string>(count);
        for (var i = 0; i < nodes.Length; i++)
            nodes[i] = reader.ReadString();
        return nodes;
    }
}

public sealed class MoveActionMessage : ActionMessage<MoveActionData>
{
    protected override void Write(NetworkWriter writer, MoveActionData data)
    {
        writer.WriteUInt16(checked((ushort)(data.Ids?.Length ?? 0)));
        foreach (var id in data.Ids ?? [])
            writer.WritePackedUInt32(id);
        WriteNodes(writer, data.Nodes);
    }

    protected override MoveActionData Read(NetworkReader reader)
    {
        var ids = reader.CreateArray<uint>(reader.ReadUInt16());
        for (var i = 0; i < ids.Length; i++)
            ids[i] = reader.ReadPackedUInt32();
        return new MoveActionData(ids, ReadNodes(reader));
    }
}

public sealed class BuildActionMessage : ActionMessage<BuildActionData>
{
    protected override void Write(NetworkWriter writer, BuildActionData data)
    {
        writer.WriteString(data.Key);
        writer.WriteString(data.Node);
    }

    protected override BuildActionData Read(NetworkReader reader) => new(reader.ReadString(), reader.ReadString());
}

public sealed class RallyActionMessage : ActionMessage<RallyActionData>
{
    protected override void Write(NetworkWriter writer, RallyActionData data) => WriteNodes(writer, data.Nodes);

    protected override RallyActionData Read(NetworkReader reader) => new(ReadNodes(reader));
}

public sealed class CancelRallyActionMessage : ActionMessage<CancelRallyActionData>
{
    protected override void Write(NetworkWriter writer, CancelRallyActionData data) => writer.WriteString(data.Node);

    protected override CancelRallyActionData Read(NetworkReader reader) => new(reader.ReadString());
}

public sealed class GiveUpActionMessage : ActionMessage<GiveUpActionData>
{
    protected override void Write(NetworkWriter writer, GiveUpActionData data)
    {
    }

    protected override GiveUpActionData Read(NetworkReader reader) => default;
}

public sealed class TierUpgradeActionMessage : ActionMessage<TierUpgradeActionData>
{
    protected override void Write(NetworkWriter writer, TierUpgradeActionData data)
    {
    }

    protected override TierUpgradeActionData Read(NetworkReader reader) => default;
}

public sealed class LevelUpgradeActionMessage : ActionMessage<LevelUpgradeActionData>
{
    protected override void Write(NetworkWriter writer, LevelUpgradeActionData data) => writer.WritePackedUInt32(data.Id);

    protected override LevelUpgradeActionData Read(NetworkReader reader) => new(reader.ReadPackedUInt32());
}

public sealed class SendMessageActionMessage : ActionMessage<SendMessageActionData>
{
    protected override void Write(NetworkWriter writer, SendMessageActionData data) => writer.WriteInt32((int)data.Message);

    protected override SendMessageActionData Read(NetworkReader reader) => new((IngameMessage)reader.ReadInt32());
}

public sealed class CheatActionMessage : ActionMessage<CheatActionData>
{
    protected override void Write(NetworkWriter writer, CheatActionData data) => writer.WriteInt32((int)data.Type);

    protected override CheatActionData Read(NetworkReader reader) => new((CheatType)reader.ReadInt32());
}

/// <summary>The result of an action. Has the same <see cref="Id"/> as the message that requested the action.</summary>
public abstract class ActionResultMessage : INetworkMessage
{
    public int Id { get; set; }

    public void Serialize(NetworkWriter writer) => writer.WritePackedUInt32((uint)Id);

    public void Deserialize(NetworkReader reader) => Id = (int)reader.ReadPackedUInt32();
}

public sealed class ConfirmActionMessage : ActionResultMessage;

public sealed class CancelActionMessage : ActionResultMessage;
