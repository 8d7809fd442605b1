namespace Taloran.Benchmarks.Accounts;

/// <summary>The description of an attack on the servers.</summary>
/// <param name="Connections">The total number of parallel runs of the work. Each attacker does at least one.</param>
internal sealed record Attack(int Connections, Func<Attacker, CancellationToken, Task> Work)
{
    public static readonly TimeSpan BattleDuration = TimeSpan.FromSeconds(40);

    public TimeSpan Duration { get; init; } = TimeSpan.FromSeconds(12);

    /// <summary>The number of battles between players that can run on the servers at the same time.</summary>
    public int MaxBattles { get; init; }

    /// <summary>Whether the disk seems to be full when battle results are saved.</summary>
    public bool RejectsResults { get; init; }

    /// <summary>
    /// The number of bytes that clients can use on the disk, or null for no limit. When they are used up, the server rejects new
    /// players, so honest players use an existing account.
    /// </summary>
    public long? FreeDiskBytes { get; init; }

    /// <summary>Whether the players whose sign-ins are measured use the attackers' addresses.</summary>
    public bool HitsNeighbours { get; init; }

    /// <summary>Whether the attack always comes from a single address.</summary>
    public bool UsesOneAddress { get; init; }

    /// <summary>
    /// Lets honest players fight battles during the attack and returns what went wrong. The writer is for sending the battles' ports to
    /// the attackers.
    /// </summary>
    public Func<AccountServer, TextWriter, Task<string>>? MeasureLosses { get; init; }

    /// <summary>A value that the attackers try to increase.</summary>
    public (string Name, Func<AccountServer, Task<int>> Count)? Growth { get; init; }

    /// <summary>Creates an attack on battles between players.</summary>
    public static Attack InBattles(Func<Attacker, CancellationToken, Task> work) => new(0, work) { Duration = BattleDuration, MaxBattles = 20 };
}
