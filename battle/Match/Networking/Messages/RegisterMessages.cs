using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Actions;

/// <summary>Registers a player and their deck for a battle over a local network.</summary>
public sealed class RegisterRequestMessage : INetworkMessage
{
    /// <summary>The deck as JSON.</summary>
    public string? SelectedDeck { get; set; }

    public Team SelectedTeam { get; set; }

    public void Serialize(NetworkWriter writer)
    {
        writer.WriteString(SelectedDeck);
        writer.WriteInt32((int)SelectedTeam);
    }

    public void Deserialize(NetworkReader reader) => (SelectedDeck, SelectedTeam) = (reader.ReadString(), (Team)reader.ReadInt32());
}

/// <summary>Contains both decks, the map and the player's team for a battle over a local network.</summary>
public sealed class RegisterResponseMessage : INetworkMessage
{
    public string? HomeDeck { get; set; }

    public string? VisitorDeck { get; set; }

    /// <summary>The key of the map.</summary>
    public string? Map { get; set; }

    /// <summary>The team of the player who receives the message.</summary>
    public Team SimulationTeam { get; set; }

    public void Serialize(NetworkWriter writer)
    {
        writer.WriteString(HomeDeck);
        writer.WriteString(VisitorDeck);
        writer.WriteString(Map);
        writer.WriteInt32((int)SimulationTeam);
    }

    public void Deserialize(NetworkReader reader)
    {
        (HomeDeck, VisitorDeck, Map) = (reader.ReadString(), reader.ReadString(), reader.ReadString());
        SimulationTeam = (Team)reader.ReadInt32();
    }
}
