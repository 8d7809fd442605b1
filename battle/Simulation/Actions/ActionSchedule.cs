namespace Taloran.Shared.Game.Actions;

/// <summary>The handle of an issued action, which tells whether it was carried out in the end.</summary>
public sealed class ActionSchedule(int id)
{
    /// <summary>Raised once when the action has been carried out.</summary>
    public event Action? OnConfirmed;

    /// <summary>Raised once when the action has been refused after all.</summary>
    public event Action? OnCanceled;

    public int Id { get; } = id;

    public void Confirm() => OnConfirmed?.Invoke();

    public void Cancel() => OnCanceled?.Invoke();
}
