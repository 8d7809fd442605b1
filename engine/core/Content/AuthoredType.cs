/*
 * Works out by reflection which members of a type content files can set, how to find them by key,
 * and how to create an instance. Of is the way in: it builds a description once per type and hands
 * out the cached one afterwards. The constructor asks Of for the parent type first, so inherited
 * members come from the parent's description. Instance creation is compiled only when an instance
 * without arguments is first requested.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Engine.Content;

/// <summary>Describes what content files can set in instances of a type. Cached for each type.</summary>
internal sealed class AuthoredType
{
    private const BindingFlags DeclaredMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly ConcurrentDictionary<Type, AuthoredType> Cache = new();

    /// <summary>The member for the name of an asset. It is set separately: in files, the name is the key of the whole asset.</summary>
    public static readonly AuthoredMember Name = new(typeof(DataAsset).GetProperty(nameof(DataAsset.Name))!, null);

    /// <summary>
    /// Keys ignore case in both maps. A member under its former key stands only in _formerKeys, so
    /// Members lists it once.
    /// </summary>
    private readonly Dictionary<string, AuthoredMember> _members = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, AuthoredMember> _formerKeys = new(StringComparer.OrdinalIgnoreCase);
    private readonly ConstructorInfo? _constructor;
    private Func<object>? _create;

    private AuthoredType(Type type)
    {
        Type = type;
        // The walk stops below DataAsset, which keeps the asset's name out of the members because
        // it is set through Name.
        if (type.BaseType is { } parent && parent != typeof(object) && parent != typeof(ValueType) && parent != typeof(DataAsset))
        {
            foreach (var member in Of(parent).Members)
                _members.Add(member.Key, member);
        }
        foreach (var member in type.GetMembers(DeclaredMembers))
        {
            var attribute = member.GetCustomAttribute<AuthoredAttribute>();
            // Without the attribute, only properties and events with a public setter or adder
            // count. Fields need the attribute even if they are public.
            if (attribute == null && !IsPubliclySettable(member))
                continue;
            var authored = new AuthoredMember(member, attribute);
            // Assigning instead of adding lets a member replace an inherited one that has the same
            // key.
            _members[authored.Key] = authored;
        }
        foreach (var member in Members.Where(static member => member.FormerKey != null))
            _formerKeys[member.FormerKey!] = member;
        var constructors = type.GetConstructors();
        // Only public constructors are considered, and one without parameters wins. If there is
        // none at all, Parameters is empty.
        _constructor = constructors.FirstOrDefault(c => c.GetParameters().Length == 0) ?? constructors.FirstOrDefault();
        Parameters = _constructor?.GetParameters() ?? [];
    }

    public Type Type { get; }

    public IReadOnlyCollection<AuthoredMember> Members => _members.Values;

    /// <summary>The constructor's parameters. Members with the same names are not set separately.</summary>
    public ParameterInfo[] Parameters { get; }

    /// <summary>The rules for the value of each parameter.</summary>
    public AuthoredRuleAttribute[][] ParameterRules =>
        field ??= [.. Parameters.Select(static parameter => parameter.GetCustomAttributes<AuthoredRuleAttribute>().ToArray())];

    /// <summary>Rules that involve several members.</summary>
    public AuthoredRuleAttribute[] Rules => field ??= [.. Type.GetCustomAttributes<AuthoredRuleAttribute>()];

    public static AuthoredType Of(Type type) => Cache.GetOrAdd(type, static t => new AuthoredType(t));

    /// <summary>
    /// A current key wins over a former key with the same spelling.
    /// </summary>
    public AuthoredMember? Find(string key) => _members.GetValueOrDefault(key) ?? _formerKeys.GetValueOrDefault(key);

    /// <summary>Creates an instance without constructor arguments.</summary>
    public object Create() => (_create ??= CompileConstructor())();

    public object Create(object?[] arguments) => arguments.Length == 0 ? Create() : _constructor!.Invoke(arguments);

    private Func<object> CompileConstructor()
    {
        // A struct that declares no parameterless constructor has none in reflection, so Activator
        // creates its default value.
        if (Type.GetConstructor(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic, []) is not { } constructor)
            return () => Activator.CreateInstance(Type)!;
        var method = new DynamicMethod("Create", typeof(object), [], Type.Module, skipVisibility: true);
        var code = method.GetILGenerator();
        code.Emit(OpCodes.Newobj, constructor);
        // Newobj leaves a struct unboxed on the stack, but the delegate returns an object.
        if (Type.IsValueType)
            code.Emit(OpCodes.Box, Type);
        code.Emit(OpCodes.Ret);
        return method.CreateDelegate<Func<object>>();
    }

    private static bool IsPubliclySettable(MemberInfo member) => member switch
    {
        PropertyInfo property => property.SetMethod is { IsPublic: true, IsStatic: false } && property.GetIndexParameters().Length == 0,
        EventInfo source => source.AddMethod is { IsPublic: true, IsStatic: false },
        _ => false,
    };
}
