using System.Net;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>The server's connection to one player. Outgoing messages are batched until the end of the frame.</summary>
public sealed class NetConnection : INetworkConnection
{
    private readonly NetServer _server;
    private Team? _team;
    private bool _isTimeoutDisabled;

    internal NetConnection(NetServer server, int id, double connectedAt, string token)
    {
        _server = server;
        Id = id;
        ConnectedAt = connectedAt;
        Token = token;
    }

    /// <summary>Whether the player has a team. Only players with a team receive the battle.</summary>
    public bool Bound => _team != null;

    public bool Connected => _server.IsOpen(this);

    public IPAddress Address => _server.FindAddress(this);

    public bool Silent => _server.IsSilent(this);

    internal int Id { get; }

    /// <summary>Whether the timeout for players without a team no longer applies.</summary>
    internal bool IsExemptFromTimeout => Bound || _isTimeoutDisabled;

    /// <summary>The token that the server has accepted. Empty if the server accepts everyone.</summary>
    internal string Token { get; }

    /// <summary>When the connection was established, in seconds of the host's time.</summary>
    internal double ConnectedAt { get; }

    /// <summary>Leaky bucket against floods: rises by 1 with each message from the player and falls at a constant rate.</summary>
    internal float RecentMessages { get; set; }

    /// <summary>The number of invalid requests from the player.</summary>
    internal int Violations { get; set; }

    /// <summary>The messages that are sent at the end of the frame.</summary>
    internal NetworkWriter Outbox { get; } = new();

    internal PredictiveCompression Compression { get; } = new();

    public void DisableTimeout() => _isTimeoutDisabled = true;

    public void Bind(Team team)
    {
        if (Bound)
            throw new InvalidOperationException("Session already bound");
        _server.FreeTeam(team);
        _server.SendSnapshot(this);
        _team = team;
    }

    public Team GetTeam() => _team ?? throw new InvalidOperationException("Session not bound");

    public bool Send(NetworkMessageType type, INetworkMessage? message = null)
    {
        if (!Connected)
            return false;
        Frames.Write(Outbox, (ushort)type, message);
        return true;
    }

    public void Disconnect() => _server.Close(this);

    internal bool IsBoundTo(Team team) => _team == team;
}
