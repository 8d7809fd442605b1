namespace Taloran.Shared.Game.Core;

/// <summary>Converts a replicated value for a player. All players see their own team as Home, at the near end of the map.</summary>
public interface IPropertyMirror;

public interface IPropertyMirror<T> : IPropertyMirror
{
    /// <param name="simulationTeam">The player's team in the simulation.</param>
    /// <param name="value">The value in the simulation.</param>
    T Convert(Team simulationTeam, T value);
}

/// <summary>Converts values for the Visitor team only.</summary>
public abstract class BasePropertyMirror<T> : IPropertyMirror<T>
{
    public T Convert(Team simulationTeam, T value) => simulationTeam == Team.Visitor ? Mirror(value) : value;

    protected abstract T Mirror(T value);
}
