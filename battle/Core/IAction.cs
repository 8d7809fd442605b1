namespace Taloran.Shared.Game.Core;

/// <summary>Command pattern: an order from a team, which changes the battle in a single tick.</summary>
public interface IAction
{
    int Id { get; }

    /// <summary>The tick in which the order was given, or <see cref="int.MaxValue"/> for orders that never expire.</summary>
    int Tick { get; }

    /// <summary>The team that gave the order.</summary>
    Team Team { get; }

    /// <summary>Returns whether the rules currently allow the order.</summary>
    bool Validate();

    void Execute();

    string AsText();
}

public abstract class BaseAction(int id, int tick, Team team) : IAction
{
    public int Id { get; } = id;

    public int Tick { get; } = tick;

    public Team Team { get; } = team;

    public abstract bool Validate();

    public abstract void Execute();

    public abstract string AsText();
}
