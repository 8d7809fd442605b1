namespace Taloran.Benchmarks.Accounts;

/// <summary>A way to attack servers, described as data.</summary>
/// <param name="Connections">How often all attackers together do the work at once. Each does it at least once.</param>
internal sealed record Attack(int Connections, Func<Attacker, CancellationToken, Task> Work)
{
    public static readonly TimeSpan BattleDuration = TimeSpan.FromSeconds(40);

    public TimeSpan Duration { get; init; } = TimeSpan.FromSeconds(12);

    /// <summary>How many battles between players the servers may run.</summary>
    public int MaxBattles { get; init; }

    /// <summary>Whether the results of battles find the disk full.</summary>
    public bool RejectsResults { get; init; }

    /// <summary>How many bytes of the disk strangers may fill, if that is a limit. Nobody new can begin then, so honest players are those who played before.</summary>
    public long? FreeDiskBytes { get; init; }

    /// <summary>Whether newcomers come from the attackers' own addresses.</summary>
    public bool HitsNeighbours { get; init; }

    /// <summary>Whether it comes from a single machine, however many addresses were asked for.</summary>
    public bool UsesOneAddress { get; init; }

    /// <summary>Counts what honest players lose who do more than sign in, and names it. It may tell the attackers the ports of battles.</summary>
    public Func<AccountServer, TextWriter, Task<string>>? MeasureLosses { get; init; }

    /// <summary>What is counted before and after, as it should not grow.</summary>
    public (string Name, Func<AccountServer, Task<int>> Count)? Growth { get; init; }

    /// <summary>An attack by players on the servers' battles.</summary>
    public static Attack InBattles(Func<Attacker, CancellationToken, Task> work) => new(0, work) { Duration = BattleDuration, MaxBattles = 20 };
}
