using System.Reflection;
using System.Reflection.Emit;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;

namespace Taloran.Client.Tests;

/// <summary>
/// Reads the dependencies between an assembly's types from its code, and the folders of their files from the debug symbols.
/// </summary>
internal sealed class DependencyGraph
{
    private const BindingFlags All = BindingFlags.DeclaredOnly | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance;

    // The kind of debug information that lists the source files of types without code.
    private static readonly Guid TypeDefinitionDocuments = new("932E74BC-DBA9-4478-8D46-0F32A7BAB3D3");

    private static readonly Dictionary<short, OpCode> OperationCodes =
        typeof(OpCodes).GetFields().Select(static field => (OpCode)field.GetValue(null)!).ToDictionary(static code => code.Value);

    private readonly Assembly _assembly;
    private readonly Dictionary<Type, string[]> _folders = [];
    private readonly int _depth;

    public DependencyGraph(Assembly assembly)
    {
        _assembly = assembly;
        using var image = new PEReader(File.OpenRead(assembly.Location));
        var debugEntry = image.ReadDebugDirectory().Single(static entry => entry.Type == DebugDirectoryEntryType.EmbeddedPortablePdb);
        using var provider = image.ReadEmbeddedPortablePdbDebugDirectoryData(debugEntry);
        var symbols = provider.GetMetadataReader();
        foreach (var type in assembly.GetTypes().Where(static type => !type.IsNested))
        {
            var files = FindMethods(type)
                .Select(method => symbols.GetMethodDebugInformation(MetadataTokens.MethodDefinitionHandle(method.MetadataToken & 0xffffff)).Document)
                .Where(static document => !document.IsNil)
                .Concat(ReadDocuments(symbols, type))
                .Select(document => symbols.GetString(symbols.GetDocument(document).Name).Split('/', '\\'));
            if (files.FirstOrDefault(static file => !file.Contains("obj")) is { } file)
                _folders[type] = file[..^1];
        }
        while (_folders.Values.All(folder => folder.Length > _depth && folder[_depth] == _folders.Values.First()[_depth]))
            _depth++;
    }

    /// <summary>
    /// The dependencies between neighbouring folders, each with two types as an example. Files directly in the parent folder do
    /// not count, because they connect its subfolders.
    /// </summary>
    public IReadOnlyCollection<(string User, string Used, string Example)> Dependencies =>
    [
        .. from type in _assembly.GetTypes()
           from needed in FindUsedTypes(type).SelectMany(Unwrap)
           let folders = FindSiblingFolders(type, needed)
           where folders != null
           group $"{GetOutermost(type).Name} needs {GetOutermost(needed).Name}" by folders.Value into pairs
           select (pairs.Key.User, pairs.Key.Used, pairs.First()),
    ];

    /// <summary>
    /// Returns the first folders that differ in the paths of two types, such as Views/Home and Views/Store. Returns null if there are
    /// none, or if a type is generated or belongs to another assembly.
    /// </summary>
    private (string User, string Used)? FindSiblingFolders(Type user, Type used)
    {
        if (!_folders.TryGetValue(GetOutermost(user), out var one) || !_folders.TryGetValue(GetOutermost(used), out var other))
            return null;
        var depth = one.Zip(other).TakeWhile(static pair => pair.First == pair.Second).Count();
        return depth < one.Length && depth < other.Length ? (Name(one), Name(other)) : null;

        string Name(string[] folder) => string.Join('/', folder[_depth..(depth + 1)]);
    }

    private static IEnumerable<MethodBase> FindMethods(Type type) => [.. type.GetMethods(All), .. type.GetConstructors(All)];

    private static IEnumerable<DocumentHandle> ReadDocuments(MetadataReader symbols, Type type)
    {
        foreach (var handle in symbols.GetCustomDebugInformation(MetadataTokens.EntityHandle(type.MetadataToken)))
        {
            var note = symbols.GetCustomDebugInformation(handle);
            if (symbols.GetGuid(note.Kind) != TypeDefinitionDocuments)
                continue;
            for (var reader = symbols.GetBlobReader(note.Value); reader.RemainingBytes > 0;)
                yield return MetadataTokens.DocumentHandle(reader.ReadCompressedInteger());
        }
    }

    private static Type GetOutermost(Type type) => type.DeclaringType is { } outer ? GetOutermost(outer) : type;

    private static IEnumerable<Type> Unwrap(Type? type) => type switch
    {
        null => [],
        { HasElementType: true } => Unwrap(type.GetElementType()),
        { IsConstructedGenericType: true } => type.GetGenericArguments().SelectMany(Unwrap).Append(type.GetGenericTypeDefinition()),
        _ => [type],
    };

    private static IEnumerable<Type?> FindUsedTypes(Type type) =>
    [
        type.BaseType, .. type.GetInterfaces(),
        .. type.GetFields(All).Select(static field => field.FieldType),
        .. FindMethods(type).SelectMany(static method => method.GetParameters()).Select(static parameter => parameter.ParameterType),
        .. type.GetMethods(All).Select(static method => method.ReturnType),
        .. FindMethods(type).SelectMany(static method => method.GetMethodBody() is { } body ? ReadCode(method, body) : []),
    ];

    private static IEnumerable<Type?> ReadCode(MethodBase method, MethodBody body)
    {
        foreach (var local in body.LocalVariables)
            yield return local.LocalType;
        var code = body.GetILAsByteArray()!;
        for (var i = 0; i < code.Length;)
        {
            var operation = OperationCodes[code[i] == 0xfe ? unchecked((short)(0xfe00 | code[i + 1])) : code[i]];
            i += operation.Size;
            switch (operation.OperandType)
            {
                case OperandType.InlineType or OperandType.InlineMethod or OperandType.InlineField or OperandType.InlineTok:
                    var used = method.Module.ResolveMember(
                        BitConverter.ToInt32(code, i),
                        method.DeclaringType?.GetGenericArguments(),
                        method.IsGenericMethod ? method.GetGenericArguments() : null);
                    yield return used as Type ?? used!.DeclaringType;
                    if (used is MethodInfo { IsGenericMethod: true } generic)
                    {
                        foreach (var argument in generic.GetGenericArguments())
                            yield return argument;
                    }
                    i += 4;
                    break;
                case OperandType.InlineNone:
                    break;
                case OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar:
                    i++;
                    break;
                case OperandType.InlineVar:
                    i += 2;
                    break;
                case OperandType.InlineI8 or OperandType.InlineR:
                    i += 8;
                    break;
                case OperandType.InlineSwitch:
                    i += 4 * (BitConverter.ToInt32(code, i) + 1);
                    break;
                default:
                    i += 4;
                    break;
            }
        }
    }
}
