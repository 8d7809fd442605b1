using System.Reflection;

namespace Engine.Content;

/// <summary>Event binding: a call to one of a template's parts, of a public method or settable property, when an event is raised.</summary>
internal sealed class Operation : OwnValue
{
    private readonly Type _type;
    private readonly OwnValue _target;
    private readonly MethodInfo _method;
    private readonly object?[]? _constant;
    private readonly MethodInfo? _adapter;

    private Operation(Type type, OwnValue target, MethodInfo method, object?[]? constant)
    {
        (_type, _target, _method, _constant) = (type, target, method, constant);
        var handler = type.GetMethod("Invoke")!;
        if (handler.GetParameters() is [var argument])
            _adapter = typeof(Operation).GetMethod(nameof(WithArgument), BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(argument.ParameterType);
    }

    /// <summary>Reads "Method", "Method(constant)" or "#Object.Method", several of them with semicolons between.</summary>
    /// <param name="type">The event's type, with one argument or none.</param>
    /// <param name="find">Finds the parts that a name, or no name, can mean.</param>
    /// <param name="read">Reads a constant.</param>
    public static OwnValue Read(string text, Type type, Func<string?, IEnumerable<(Type Type, OwnValue Part)>> find, Func<string, Type, object?> read, Func<string, ContentException> fail)
    {
        if (type.GetMethod("Invoke")!.GetParameters().Length > 1)
            throw fail("an event with several arguments cannot be bound.");
        var calls = text.Split(';', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        return new Several([.. calls.Select(call => ReadOne(call, type, find, read, fail))]);
    }

    public override object Make(in Parts parts)
    {
        var target = _target.Make(parts)!;
        if (_constant == null && Delegate.CreateDelegate(_type, target, _method, throwOnBindFailure: false) is { } direct)
            return direct;
        return _adapter == null
            ? () => Call(target, _constant)
            : _adapter.Invoke(null, [this, target])!;
    }

    private static Operation ReadOne(string call, Type type, Func<string?, IEnumerable<(Type Type, OwnValue Part)>> find, Func<string, Type, object?> read, Func<string, ContentException> fail)
    {
        var open = call.IndexOf('(');
        var constant = open >= 0 && call.EndsWith(')') ? call[(open + 1)..^1] : null;
        var path = constant == null ? call : call[..open];
        var dot = path.LastIndexOf('.');
        var name = path[(dot + 1)..];
        var argument = type.GetMethod("Invoke")!.GetParameters().FirstOrDefault()?.ParameterType;
        var targets = find(dot < 0 ? null : path[..dot].TrimStart('#')).ToArray();
        foreach (var (owner, part) in targets)
        {
            foreach (var method in owner.GetMethods().Where(m => m.Name == name || m.Name == "set_" + name))
            {
                var wanted = method.GetParameters();
                if (constant != null && wanted.Length == 1)
                    return new Operation(type, part, method, [read(constant, wanted[0].ParameterType)]);
                if (constant == null && (wanted.Length == 0 || wanted.Length == 1 && argument?.IsAssignableTo(wanted[0].ParameterType) == true))
                    return new Operation(type, part, method, wanted.Length == 0 ? [] : null);
            }
        }
        var known = targets.SelectMany(static target => target.Type.GetMethods()).Select(static method => method.Name.Replace("set_", "")).ToArray();
        throw fail($"no part of the template has a public operation '{call}' that fits{(known.Contains(name) ? "." : Spelling.Guess(name, known))}");
    }

    private static Action<T> WithArgument<T>(Operation operation, object target) =>
        argument => operation.Call(target, operation._constant ?? [argument]);

    private void Call(object target, object?[]? arguments) => _method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, arguments, null);

    private sealed class Several(Operation[] calls) : OwnValue
    {
        public override object? Make(in Parts parts)
        {
            Delegate? all = null;
            foreach (var call in calls)
                all = Delegate.Combine(all, (Delegate)call.Make(parts)!);
            return all;
        }
    }
}
