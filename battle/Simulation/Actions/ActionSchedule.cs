namespace Taloran.Shared.Game.Actions;

/// <summary>A handle for an issued action, which reports whether the battle has executed it.</summary>
public sealed class ActionSchedule(int id)
{
    /// <summary>Raised once, after the battle has executed the action.</summary>
    public event Action? OnConfirmed;

    /// <summary>Raised once, after the battle has rejected the action.</summary>
    public event Action? OnCanceled;

    public int Id { get; } = id;

    public void Confirm() => OnConfirmed?.Invoke();

    public void Cancel() => OnCanceled?.Invoke();
}
