namespace Taloran.Shared.Game.Core;

/// <summary>A command (in the sense of the pattern) of one side, which changes the battle on one tick.</summary>
public interface IAction
{
    int Id { get; }

    /// <summary>The tick in which the action was issued.</summary>
    int Tick { get; }

    /// <summary>The side that issued the action.</summary>
    Team Team { get; }

    /// <summary>Whether the rules allow the action as things stand.</summary>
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
