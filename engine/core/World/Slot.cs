namespace Engine.Services;

/// <summary>Has room for one object of a type in each host; <see cref="EngineHost.Service{T}()"/> finds it. Whoever puts something in also disposes of it.</summary>
public sealed class Slot<T> where T : class
{
    public T? Value { get; set; }
}
