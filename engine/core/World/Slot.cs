namespace Engine.Services;

/// <summary>
/// A place for one object of a type in each host. <see cref="EngineHost.Service{T}()"/> returns the host's slot. The code that sets
/// <see cref="Value"/> must also dispose of it.
/// </summary>
public sealed class Slot<T> where T : class
{
    public T? Value { get; set; }
}
