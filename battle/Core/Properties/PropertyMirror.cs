namespace Taloran.Shared.Game.Core;

/// <summary>Converts replicated values between the two sides' views of the battle.</summary>
public interface IPropertyMirror;

public interface IPropertyMirror<T> : IPropertyMirror
{
    /// <summary>The value as a player of the given side sees it, who always sees its own side as Home.</summary>
    T Convert(Team simulationTeam, T value);
}
