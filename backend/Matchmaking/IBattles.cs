using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>The servers that run battles between players.</summary>
public interface IBattles
{
    /// <summary>Sets a battle up on a free server. Answers its address, a name and a port or only a port of this machine, and how its players get in, or null when no server is free.</summary>
    Task<(string Host, CreateMatchResponse Battle)?> Create(CreateMatchRequest players);

    /// <summary>Whether a battle that was set up for a player may still run.</summary>
    bool IsFighting(string account);
}
