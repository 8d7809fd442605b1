using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;

namespace Engine.Content;

/// <summary>A field, property or event that content files can set.</summary>
internal sealed class AuthoredMember
{
    private readonly MemberInfo _member;
    private Action<object, object?>? _set;
    private bool? _isNullable;

    public AuthoredMember(MemberInfo member, AuthoredAttribute? attribute)
    {
        _member = member;
        Key = attribute?.Key ?? member.Name.TrimStart('_');
        FileKey = ValueReader.ToCamelCase(Key);
        Type = member switch
        {
            FieldInfo field => field.FieldType,
            PropertyInfo property => property.PropertyType,
            EventInfo source => source.EventHandlerType!,
            _ => throw new ArgumentException($"{member} cannot be authored.", nameof(member)),
        };
        FormerKey = attribute?.FormerKey;
        HasAttribute = attribute != null;
        Required = attribute is { Optional: false } && member is not EventInfo || member.IsDefined(typeof(RequiredMemberAttribute));
        Rules = [.. member.GetCustomAttributes<AuthoredRuleAttribute>()];
    }

    public string Key { get; }

    /// <summary>The key in camel case, as it is written in files.</summary>
    public string FileKey { get; }

    public string? FormerKey { get; }

    public Type Type { get; }

    public bool HasAttribute { get; }

    public bool Required { get; }

    /// <summary>The rules that a value in a file must follow.</summary>
    public AuthoredRuleAttribute[] Rules { get; }

    /// <summary>Whether the member is a property that is null although its type is not nullable.</summary>
    public bool IsUnset(object owner) => !Type.IsValueType && _member is PropertyInfo { CanRead: true } property && property.GetValue(owner) == null
        && !(_isNullable ??= new NullabilityInfoContext().Create(property).WriteState != NullabilityState.NotNull);

    public void Set(object owner, object? value) => (_set ??= CompileSetter())(owner, value);

    /// <summary>Generates a setter because reflection would account for most of the time needed to create an instance.</summary>
    private Action<object, object?> CompileSetter()
    {
        var declaring = _member.DeclaringType!;
        var method = new DynamicMethod("Set" + Key, null, [typeof(object), typeof(object)], declaring.Module, skipVisibility: true);
        var code = method.GetILGenerator();
        code.Emit(OpCodes.Ldarg_0);
        code.Emit(declaring.IsValueType ? OpCodes.Unbox : OpCodes.Castclass, declaring);
        code.Emit(OpCodes.Ldarg_1);
        code.Emit(OpCodes.Unbox_Any, Type);
        if (_member is FieldInfo field)
            code.Emit(OpCodes.Stfld, field);
        else
            code.Emit(
                declaring.IsValueType ? OpCodes.Call : OpCodes.Callvirt,
                _member is PropertyInfo property ? property.SetMethod! : ((EventInfo)_member).AddMethod!);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Action<object, object?>>();
    }
}
