using System.Reflection;

namespace Orvalis.Platform.Metagame.Hooks;

/// <summary>A method of the game that a <see cref="HookPool"/> calls by reflection. Not related to the lifecycle hooks of components.</summary>
public class Hook
{
    public Hook(object target, string methodName)
    {
        Target = target;
        Method = target.GetType().GetMethod(methodName) ?? throw new ArgumentException("Provided hook method doesn't exist");
        Parameters = [.. Method.GetParameters().Select(static parameter => parameter.ParameterType)];
    }

    public object Target { get; }

    public string MethodName => Method.Name;

    public MethodInfo Method { get; }

    public IReadOnlyList<Type> Parameters { get; }
}

/// <summary>A hook without parameters.</summary>
public sealed class NoArgsHook : Hook
{
    public NoArgsHook(object target, string methodName) : base(target, methodName)
    {
        if (Parameters.Count > 0)
            throw new ArgumentException("This hook only accepts methods without arguments");
    }
}

/// <summary>A hook whose first parameter has the given type.</summary>
public class Hook<T> : Hook
{
    public Hook(object target, string methodName) : base(target, methodName)
    {
        if (Parameters.Count == 0 || Parameters[0] != typeof(T))
            throw new ArgumentException($"First method argument must be of type {typeof(T).Name}");
    }
}

/// <summary>A hook with a single parameter of the given type.</summary>
public sealed class SingleArgHook<T> : Hook<T>
{
    public SingleArgHook(object target, string methodName) : base(target, methodName)
    {
        if (Parameters.Count > 1)
            throw new ArgumentException("This hook only accepts a single, predefined argument");
    }
}
