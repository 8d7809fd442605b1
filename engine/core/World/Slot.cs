namespace Engine.Services;

/// <summary>
/// Holds an object of the given type for a host. <see cref="EngineHost.Service{T}()"/> returns the host's slot. The code that sets
/// <see cref="Value"/> must also dispose of the object.
/// </summary>
public sealed class Slot<T> where T : class
{
    public T? Value { get; set; }
}
