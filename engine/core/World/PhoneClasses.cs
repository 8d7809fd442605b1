using System.Collections.Concurrent;
using System.Reflection;
using Logging;

namespace Engine.Phone;

/// <summary>
/// Bridge to the native classes of a phone's operating system. In this program, ordinary objects simulate them. Any thread can call
/// them, and they can send messages to named scene objects.
/// </summary>
public sealed class PhoneClasses
{
    private const BindingFlags Methods =
        BindingFlags.InvokeMethod | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public
        | BindingFlags.IgnoreCase | BindingFlags.DoNotWrapExceptions;

    private readonly EngineHost _host;
    private readonly ConcurrentDictionary<string, object> _classes = new();

    internal PhoneClasses(EngineHost host) => _host = host;

    /// <summary>
    /// Registers an object whose public methods simulate those of a native class. The case of their names does not matter. Replaces
    /// the object that was registered for the class before, if any.
    /// </summary>
    public void Register(string className, object implementation) => _classes[className] = implementation;

    /// <summary>Calls a method and returns its result. Throws if the class or method is unknown, or if the method throws.</summary>
    public T Call<T>(string className, string method, params object?[] arguments) => (T)Invoke(className, method, arguments)!;

    /// <summary>Calls a method without a result.</summary>
    public void Call(string className, string method, params object?[] arguments) => Invoke(className, method, arguments);

    /// <summary>
    /// Sends a message to the first active object with the given name, in the current or next frame. All of its components with the given
    /// method receive the message. The method must be public and have a single string parameter. Its name is case-sensitive.
    /// </summary>
    public void Send(string objectName, string method, string message) => _host.Post(() => Deliver(objectName, method, message));

    private object? Invoke(string className, string method, object?[] arguments)
    {
        if (!_classes.TryGetValue(className, out var implementation))
            throw new MissingPhoneClassException($"The phone has no class '{className}'.");
        return implementation.GetType().InvokeMember(method, Methods, null, implementation, arguments);
    }

    private void Deliver(string objectName, string method, string message)
    {
        if (_host.Find(objectName) is not { } target)
        {
            _host.Log.Write(LogKind.Error, $"The message {method} is for '{objectName}', which does not exist.");
            return;
        }
        var handled = false;
        foreach (var component in target.Components.ToArray())
        {
            if (component.Destroyed || component.GetType().GetMethod(method, [typeof(string)]) is not { } handler)
                continue;
            handled = true;
            _host.CallSafely(component, c => handler.Invoke(c, BindingFlags.DoNotWrapExceptions, null, [message], null));
        }
        if (!handled)
            _host.Log.Write(LogKind.Error, $"No component of '{objectName}' handles the message {method}.");
    }
}

/// <summary>Thrown if code calls a native class that has not been registered.</summary>
public sealed class MissingPhoneClassException(string message) : Exception(message);
