using Taloran.Backend.Metagame;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>Remembers who stayed away from battles to which the other one came. Whoever does so again and again only meets bots for a while.</summary>
internal sealed class Attendance(TimeProvider clock)
{
    // Now and then a line breaks while the battle loads.
    private const int MaxAbsences = 3;

    private static readonly TimeSpan Penalty = TimeSpan.FromHours(1);

    // Longer than players have to come.
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(1);

    private readonly Recent<(string Account, string? Address)> _invited = new(Patience, clock);
    private readonly Recent<string> _waited = new(Patience, clock);
    private readonly Recent<(string Account, string? Address)> _absent = new(Penalty, clock);

    /// <summary>Notes that a battle is given to a player.</summary>
    /// <param name="isNew">Whether the player has never finished a battle against another one.</param>
    public void Invite(ISession session, string account, bool isNew) => _invited.Add((account, isNew ? session.Address : null));

    /// <summary>Notes who was missing. When nobody came, that was hardly the players' fault.</summary>
    public void Note(MissMatchRequest report)
    {
        if (report.Present.Count == 0)
            return;
        foreach (var account in report.Present)
            _waited.Add(account);
        foreach (var account in report.Absent)
            _absent.Add((account, _invited.Find(player => player.Account == account).LastOrDefault().Address));
    }

    /// <summary>Whether a player may be sent to battles against others.</summary>
    public bool IsTrusted(ISession session, string account, bool isNew) =>
        _absent.Find(absent => absent.Account == account).Count() < MaxAbsences &&
        // Accounts cost nothing, addresses do. A school behind one pays neither for the players that it has known for longer nor for a single slow machine.
        !(isNew && _absent.Find(absent => absent.Address == session.Address).Distinct().Count() >= MaxAbsences);

    /// <summary>Whether a player has just waited in vain for an opponent.</summary>
    public bool HasWaited(string account) => _waited.Find(player => player == account).Any();
}
