using System.Collections.Concurrent;
using System.Reflection;
using Logging;

namespace Engine.Phone;

/// <summary>
/// Bridge to the native classes that a phone's system offers to its programs, played by ordinary objects. Any thread may
/// call them, and their answers come back as messages to named scene objects.
/// </summary>
public sealed class PhoneClasses
{
    private const BindingFlags Methods = BindingFlags.InvokeMethod | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.IgnoreCase | BindingFlags.DoNotWrapExceptions;

    private readonly EngineHost _host;
    private readonly ConcurrentDictionary<string, object> _classes = new();

    internal PhoneClasses(EngineHost host) => _host = host;

    /// <summary>Lets the public methods of an object answer for a class, whatever their letter case; a later object takes its place.</summary>
    public void Register(string className, object implementation) => _classes[className] = implementation;

    /// <summary>Calls a method and gives back its answer; an unknown class or method throws, and so do errors in it.</summary>
    public T Call<T>(string className, string method, params object?[] arguments) => (T)Invoke(className, method, arguments)!;

    /// <summary>Calls a method that answers nothing.</summary>
    public void Call(string className, string method, params object?[] arguments) => Invoke(className, method, arguments);

    /// <summary>
    /// Calls a public method of that exact name, which takes a text, on the components of the first active object of a
    /// name, in the host's next frame.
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
            _host.Log.Write(LogKind.Error, $"The message {method} is for '{objectName}', which is not there.");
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
            _host.Log.Write(LogKind.Error, $"Nothing on '{objectName}' takes the message {method}.");
    }
}

/// <summary>Says which class was asked for and never registered.</summary>
public sealed class MissingPhoneClassException(string message) : Exception(message);
