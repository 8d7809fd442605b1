using System.Collections.Concurrent;
using System.Reflection;
using Engine.Scenes;

namespace Engine.Loop;

/// <summary>The phase of a fixed step in which a component is called. Do not rely on the order within a phase.</summary>
public enum StepPhase
{
    Clock,
    Before,
    Main,
    After,
}

/// <summary>Moves a type of component from <see cref="StepPhase.Main"/> to another phase of the fixed step.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepPhaseAttribute(StepPhase phase) : Attribute
{
    public StepPhase Phase { get; } = phase;
}

[Flags]
internal enum LifecycleHook
{
    None = 0,
    Created = 1,
    Enabled = 2,
    Started = 4,
    FixedStep = 8,
    Frame = 16,
    Animate = 32,
    LateFrame = 64,
    Disabled = 128,
    Destroyed = 256,
    Paused = 512,
    FocusChanged = 1024,
    Quitting = 2048,
}

/// <summary>The hooks that a type of component overrides, and its attributes. Cached for each type.</summary>
internal sealed class Hooks
{
    public const LifecycleHook Repeated = LifecycleHook.FixedStep | LifecycleHook.Frame | LifecycleHook.Animate | LifecycleHook.LateFrame;

    private static readonly ConcurrentDictionary<Type, Hooks> Cache = new();

    private readonly LifecycleHook _overridden;

    private Hooks(Type type)
    {
        foreach (var hook in Enum.GetValues<LifecycleHook>())
        {
            Type[] parameters = hook is LifecycleHook.Paused or LifecycleHook.FocusChanged ? [typeof(bool)] : [];
            var method = type.GetMethod("On" + hook, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, parameters);
            if (method != null && method.DeclaringType != typeof(Component))
                _overridden |= hook;
        }
        Placement = type.GetCustomAttribute<PlacedByAttribute>(inherit: true)?.Placement;
        Phase = type.GetCustomAttribute<StepPhaseAttribute>(inherit: true)?.Phase ?? StepPhase.Main;
    }

    public StepPhase Phase { get; }

    /// <summary>The type of placement that the component's object needs, or null.</summary>
    public Type? Placement { get; }

    public static Hooks Of(Type type) => Cache.GetOrAdd(type, static t => new Hooks(t));

    public bool Has(LifecycleHook hook) => (_overridden & hook) != 0;

    /// <summary>
    /// Creates the array for a component's position in each of the loop's lists. -1 means that it is not in the list. The array is
    /// empty if the component has no repeated hooks.
    /// </summary>
    public int[] CreateSlots() => Has(Repeated) ? [-1, -1, -1, -1] : [];
}
