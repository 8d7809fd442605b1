namespace Engine.Services;

/// <summary>
/// Holds one object of a type for each host. See <see cref="EngineHost.Service{T}()"/>. The code that sets the value must also
/// dispose of it.
/// </summary>
public sealed class Slot<T> where T : class
{
    public T? Value { get; set; }
}
