using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>The servers that run battles between players.</summary>
public interface IBattles
{
    /// <summary>Sets a battle up on a free server. Answers its address, a name and a port or only a port of this machine, and how its players get in, or null when no server is free.</summary>
    Task<(string Host, CreateMatchResponse Battle)?> Create(CreateMatchRequest players);

    /// <summary>How many battles that were set up for a player may still run.</summary>
    int CountBattles(string account);

    /// <summary>Notes that some players will not be in a battle any more.</summary>
    void Release(string battle, IEnumerable<string> accounts);
}
