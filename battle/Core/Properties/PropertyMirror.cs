namespace Taloran.Shared.Game.Core;

/// <summary>Converts a replicated value for the player who looks at it, who always sees its own side as Home at the near end.</summary>
public interface IPropertyMirror;

public interface IPropertyMirror<T> : IPropertyMirror
{
    /// <param name="simulationTeam">The side that the player has in the simulation.</param>
    /// <param name="value">The value as the simulation has it.</param>
    T Convert(Team simulationTeam, T value);
}

/// <summary>A mirror that turns values for the Visitor and leaves them to everyone else as they are.</summary>
public abstract class BasePropertyMirror<T> : IPropertyMirror<T>
{
    public T Convert(Team simulationTeam, T value) => simulationTeam == Team.Visitor ? Mirror(value) : value;

    protected abstract T Mirror(T value);
}
