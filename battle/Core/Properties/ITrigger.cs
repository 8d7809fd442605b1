namespace Taloran.Shared.Game.Core;

/// <summary>An event that belongs to one tick.</summary>
public interface ITrigger
{
    event Action? Action;

    /// <summary>Whether it happened in the current tick.</summary>
    bool Triggered { get; }

    void Trigger();
}

/// <summary>An event that belongs to one tick and carries a value.</summary>
public interface ITrigger<T>
{
    event Action<T>? Action;

    /// <summary>Whether it happened in the current tick.</summary>
    bool Triggered { get; }

    void Trigger(T value);
}
