namespace Taloran.Shared.Game.Core;

/// <summary>An event that lasts for one tick.</summary>
public interface ITrigger
{
    event Action? Action;

    /// <summary>Whether the event happened in the current tick.</summary>
    bool Triggered { get; }

    void Trigger();
}

/// <summary>An event that lasts for one tick and has a value.</summary>
public interface ITrigger<T>
{
    event Action<T>? Action;

    /// <summary>Whether the event happened in the current tick.</summary>
    bool Triggered { get; }

    void Trigger(T value);
}
