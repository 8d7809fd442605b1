using Engine.Scenes;

namespace Engine.Content;

/// <summary>What an instance of a template consists of, in the order in which the template lists it.</summary>
internal readonly record struct Parts(SceneObject[] Objects, Component[] Components);

/// <summary>A value that each instance of a template has for itself, because it refers to the instance's own parts.</summary>
internal abstract class OwnValue
{
    public abstract object? Make(in Parts parts);

    public static object? Resolve(object? value, in Parts parts) => value is OwnValue own ? own.Make(parts) : value;
}

internal sealed class OwnList(Type type, Type element, object?[] items) : OwnValue
{
    public override object Make(in Parts parts)
    {
        var made = new object?[items.Length];
        for (var i = 0; i < items.Length; i++)
            made[i] = Resolve(items[i], parts);
        return ValueReader.ToList(type, element, made);
    }
}

internal sealed class OwnObject(AuthoredType type, object?[] arguments, List<(AuthoredMember Member, object? Value)> values) : OwnValue
{
    public override object Make(in Parts parts)
    {
        var given = new object?[arguments.Length];
        for (var i = 0; i < given.Length; i++)
            given[i] = Resolve(arguments[i], parts);
        var made = type.Create(given);
        foreach (var (member, value) in values)
            member.Set(made, Resolve(value, parts));
        return made;
    }
}
