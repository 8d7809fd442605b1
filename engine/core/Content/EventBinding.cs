/*
 * Turns the text of an event attribute into delegates that act on parts of a template instance.
 * Read splits the text into calls, and ReadCall resolves each to a target and a method, so unknown
 * names fail while content is read. The resulting BindingList is kept as a value; its Create runs
 * per instance, finds the actual targets through their InstanceValue and combines the delegates.
 */
using System.Reflection;

namespace Engine.Content;

/// <summary>Calls a public method or sets a public property on a part of the template when an event is raised.</summary>
internal sealed class EventBinding : InstanceValue
{
    private readonly Type _type;
    private readonly InstanceValue _target;
    private readonly MethodInfo _method;
    /// <summary>
    /// Null passes on the event's argument, an empty array calls the method without arguments, and
    /// a single entry is the constant from the text.
    /// </summary>
    private readonly object?[]? _arguments;
    /// <summary>
    /// CreateHandler for the event's parameter type, or null if the event has no parameter.
    /// </summary>
    private readonly MethodInfo? _adapter;

    private EventBinding(Type type, InstanceValue target, MethodInfo method, object?[]? constant)
    {
        (_type, _target, _method, _arguments) = (type, target, method, constant);
        var handler = type.GetMethod("Invoke")!;
        if (handler.GetParameters() is [var argument])
            _adapter = typeof(EventBinding)
                .GetMethod(nameof(CreateHandler), BindingFlags.NonPublic | BindingFlags.Static)!
                .MakeGenericMethod(argument.ParameterType);
    }

    /// <summary>Parses "Method", "Method(constant)" or "#Object.Method". Several calls are separated by semicolons.</summary>
    /// <param name="type">The event's delegate type, which can have one parameter at most.</param>
    /// <param name="find">Returns the possible targets. Receives the name of their object, or null if the call contains none.</param>
    /// <param name="read">Reads a constant.</param>
    public static InstanceValue Read(
        string text,
        Type type,
        Func<string?, IEnumerable<(Type Type, InstanceValue Part)>> find,
        Func<string, Type, object?> read,
        Func<string, ContentException> createError)
    {
        if (type.GetMethod("Invoke")!.GetParameters().Length > 1)
            throw createError("an event with several arguments cannot be bound.");
        var calls = text.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        return new BindingList([.. calls.Select(call => ReadCall(call, type, find, read, createError))]);
    }

    public override object Create(in InstanceParts parts)
    {
        var target = _target.Create(parts)!;
        // A direct delegate avoids reflection on each call. Binding fails, for example, if an int
        // must be boxed for an object parameter or the method returns a value that the event does
        // not expect; the adapter handles these cases.
        if (_arguments == null && Delegate.CreateDelegate(_type, target, _method, throwOnBindFailure: false) is { } direct)
            return direct;
        // Without an adapter, the event has no parameter, so ReadCall has set _arguments.
        return _adapter == null
            ? () => Call(target, _arguments)
            : _adapter.Invoke(null, [this, target])!;
    }

    private static EventBinding ReadCall(
        string call,
        Type type,
        Func<string?, IEnumerable<(Type Type, InstanceValue Part)>> find,
        Func<string, Type, object?> read,
        Func<string, ContentException> createError)
    {
        var open = call.IndexOf('(');
        // The constant is cut off before the last dot is sought, so the dot in "SetSpeed(0.5)"
        // does not split the path. "#Door.Open(5)" gives the object "Door", the name "Open" and
        // the constant "5". "Open()" has an empty constant, not none, and needs a method with one
        // parameter.
        var constant = open >= 0 && call.EndsWith(')') ? call[(open + 1)..^1] : null;
        var path = constant == null ? call : call[..open];
        var dot = path.LastIndexOf('.');
        var name = path[(dot + 1)..];
        var argument = type.GetMethod("Invoke")!.GetParameters().FirstOrDefault()?.ParameterType;
        var targets = find(dot < 0 ? null : path[..dot].TrimStart('#')).ToArray();
        foreach (var (owner, part) in targets)
        {
            // The first match wins, in the order of the targets and their methods. The "set_"
            // prefix finds property setters, so "Text(hi)" sets Text.
            foreach (var method in owner.GetMethods().Where(m => m.Name == name || m.Name == "set_" + name))
            {
                var parameters = method.GetParameters();
                if (constant != null && parameters.Length == 1)
                    return new EventBinding(type, part, method, [read(constant, parameters[0].ParameterType)]);
                // A method without parameters fits any event and ignores its argument.
                if (constant == null && (parameters.Length == 0 || parameters.Length == 1 && argument?.IsAssignableTo(parameters[0].ParameterType) == true))
                    return new EventBinding(type, part, method, parameters.Length == 0 ? [] : null);
            }
        }
        var known = targets.SelectMany(static target => target.Type.GetMethods()).Select(static method => method.Name.Replace("set_", "")).ToArray();
        // If the name exists, only its parameters do not fit, so a spelling suggestion would
        // mislead.
        var suggestion = known.Contains(name) ? "." : Spelling.Suggest(name, known);
        throw createError($"no part of the template has a matching public method or property '{call}'{suggestion}");
    }

    /// <summary>
    /// Found by name through reflection and invoked with the binding and its target, so its
    /// parameters must match that call in Create.
    /// </summary>
    private static Action<T> CreateHandler<T>(EventBinding operation, object target) =>
        argument => operation.Call(target, operation._arguments ?? [argument]);

    /// <summary>
    /// Exceptions from the method reach the code that raised the event unchanged, not wrapped in a
    /// TargetInvocationException.
    /// </summary>
    private void Call(object target, object?[]? arguments) => _method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);

    private sealed class BindingList(EventBinding[] calls) : InstanceValue
    {
        public override object? Create(in InstanceParts parts)
        {
            // Stays null if the text contains no calls. Delegate.Combine accepts null, but
            // otherwise requires delegates of the same type.
            Delegate? all = null;
            foreach (var call in calls)
                all = Delegate.Combine(all, (Delegate)call.Create(parts)!);
            return all;
        }
    }
}
