using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Converts the contents of files to typed values. Errors name the file, line, object and key.</summary>
/// <param name="resolver">Finds data and templates by name.</param>
/// <param name="file">The file that errors refer to, unless the value was inherited from another file.</param>
/// <param name="owner">The name of the object whose values are read, or empty for the file itself.</param>
/// <param name="parts">Finds parts of the same template, or null outside templates.</param>
/// <param name="source">The JSON that is read, or null if it has no line numbers.</param>
/// <param name="isCaseSensitive">Whether the case of keys matters. Set this if other code reads the file as well.</param>
internal sealed class ValueReader(
    INameResolver resolver, string file, string owner, IPartResolver? parts = null, JToken? source = null, bool isCaseSensitive = false)
{
    private static readonly char[] ListSeparators = [' ', ',', '\n', '\r', '\t'];
    private static readonly char[] PathSeparators = ['.', '[', ']'];

    private string _file = file;
    private bool _usedFallback;

    /// <summary>The file and line where the object begins.</summary>
    public string Location => _file + FindLine("");

    public ContentException CreateError(string key, string problem, Exception? cause = null) =>
        new($"{_file}{FindLine(key)}: {Describe(key)}{problem}", cause);

    /// <summary>Sets the members that the file contains. Their order in the file does not matter.</summary>
    public void Fill(object target, AuthoredType type, JObject fields)
    {
        foreach (var (member, value) in ReadMembers(type, fields, "", [], target as DataAsset))
            Set(target, member, value, member.Key);
        CheckComplete(target, type, fields, "");
        Validate(target, type.Rules, "");
    }

    /// <summary>Reads the members that the file contains.</summary>
    /// <param name="path">The keys that lead to the object, each followed by a dot.</param>
    /// <param name="parameterKeys">Keys of constructor parameters, which are read separately.</param>
    /// <param name="asset">The asset to which the members belong, or null. It provides defaults for keys that the file omits.</param>
    public List<(AuthoredMember Member, object? Value)> ReadMembers(
        AuthoredType type, JObject fields, string path, HashSet<string> parameterKeys, DataAsset? asset = null)
    {
        var hasCurrentKeys = true;
        foreach (var field in fields.Properties())
            hasCurrentKeys &= CheckKey(type, fields, field.Name, path, parameterKeys);
        var values = new List<(AuthoredMember, object?)>();
        foreach (var member in type.Members)
        {
            if (parameterKeys.Contains(member.Key))
                continue;
            var token = fields[member.FileKey]
                ?? (hasCurrentKeys ? null : fields.GetValue(member.Key, StringComparison.OrdinalIgnoreCase))
                ?? (hasCurrentKeys || member.FormerKey == null ? null : fields.GetValue(member.FormerKey, StringComparison.OrdinalIgnoreCase))
                ?? (asset?.GetDefaultReference(member.FileKey) is { } followed ? new JValue(followed) : null);
            if (token == null)
            {
                if (member.Required)
                    throw CreateError(path + member.FileKey, "is missing.");
                continue;
            }
            var key = path + member.FileKey;
            if (asset != null && token is JValue { Value: "" })
                throw CreateError(key, "must have a value.");
            var previous = _file;
            _file = token.Annotation<string>() ?? previous;
            values.Add((member, Validate(Read(token, member.Type, key), member.Rules, key)));
            _file = previous;
        }
        return values;
    }

    public object? Read(JToken token, Type type, string key)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (token.Type == JTokenType.Null)
            return type.IsValueType ? throw CreateError(key, "must have a value.") : null;
        if (parts != null
            && token.Type == JTokenType.String
            && parts.Find((string)token!, type, (text, wanted) => Read(new JValue(text), wanted, key), problem => CreateError(key, problem)) is { } part)
        {
            return part;
        }
        if (type == typeof(string))
            return token.Type == JTokenType.String ? (string?)token : throw CreateTypeError(token, key, "text in quotation marks");
        if (type.IsEnum)
            return ReadEnum(token, type, key);
        if (type == typeof(bool))
        {
            return token.Type == JTokenType.Boolean ? (bool)token
                : bool.TryParse(ToText(token), out var flag) ? flag
                : throw CreateTypeError(token, key, "true or false");
        }
        if (type.IsPrimitive || type == typeof(decimal))
            return ReadNumber(token, type, key);
        if (type == typeof(Vector2))
            return ReadNumbers(token, 2, key) is [var x, var y] ? new Vector2(x, y) : default;
        if (type == typeof(Vector3))
            return ReadNumbers(token, 3, key) is [var x, var y, var z] ? new Vector3(x, y, z) : default;
        if (type == typeof(Color))
            return Color.TryParse(ToText(token), out var color) ? color : throw CreateTypeError(token, key, "a colour like #ff8800");
        if (type == typeof(DateTimeOffset))
        {
            return DateTimeOffset.TryParse(ToText(token), CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out var moment)
                ? moment
                : throw CreateTypeError(token, key, "a date like 2030-12-31T18:00:00Z");
        }
        if (type == typeof(DateTime))
            return ((DateTimeOffset)Read(token, typeof(DateTimeOffset), key)!).UtcDateTime;
        if (type == typeof(TimeSpan))
        {
            return TimeSpan.TryParse(ToText(token), CultureInfo.InvariantCulture, out var span)
                ? span
                : throw CreateTypeError(token, key, "a time like 1.12:30:00");
        }
        if (type.IsGenericType && type.GetGenericArguments() is [var from, var to] && type.IsAssignableFrom(typeof(Dictionary<,>).MakeGenericType(from, to)))
            return ReadMap(token, from, to, key);
        if (GetElementType(type) is { } element)
            return ReadList(token, type, element, key);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(AssetsByPrefix<>))
            return ReadAssetsByPrefix(ToText(token), type, key);
        if (resolver.IsReferencedByName(type))
            return FindFirst(ToText(token), key, name => resolver.Find(name, type), name => $"there is no {type.Name} '{name}'", () => resolver.List(type));
        return ReadObject(token, type, key);
    }

    /// <summary>
    /// Throws if the key is not valid. Returns false if it is a former key or written in another case. Call this before reading any
    /// values, so that a misspelt key is not reported as a missing one.
    /// </summary>
    private bool CheckKey(AuthoredType type, JObject fields, string name, string path, HashSet<string> parameterKeys)
    {
        var key = type.Find(name)?.Key ?? (parameterKeys.TryGetValue(name, out var parameter) ? parameter : null);
        if (key == null)
        {
            var known = type.Members.Select(static member => member.FileKey).Union(parameterKeys).ToArray();
            var meant = Spelling.FindNearest(name, known.Where(other => !fields.ContainsKey(other)));
            var advice = meant != null ? $"did you mean '{meant}'?" : $"it has {string.Join(", ", known)}.";
            throw CreateError(path + name, $"{type.Type.Name} has no such key; {advice}");
        }
        if (name[0] == char.ToLowerInvariant(key[0]) && name.AsSpan(1).SequenceEqual(key.AsSpan(1)))
            return true;
        if (fields.Properties().Any(other => other.Name != name && other.Name.Equals(name, StringComparison.OrdinalIgnoreCase)))
            throw CreateError(path + name, "appears twice.");
        if (isCaseSensitive)
            throw CreateError(path + name, $"must be written '{ToCamelCase(key)}'.");
        return false;
    }

    private static Type? GetElementType(Type type)
    {
        if (type.IsArray)
            return type.GetElementType();
        var element = type.IsGenericType && type.GetGenericArguments() is [var only] ? only : null;
        return element != null && (type == typeof(List<>).MakeGenericType(element) || type.IsAssignableFrom(element.MakeArrayType())) ? element : null;
    }

    private string Describe(string key) => (owner, key) switch
    {
        ({ Length: 0 }, { Length: 0 }) => "",
        ({ Length: 0 }, _) => $"key '{key}': ",
        (_, { Length: 0 }) => $"'{owner}': ",
        _ => $"'{owner}', key '{key}': ",
    };

    /// <summary>Returns the line of a key or, if the key is missing, of the value that should contain it.</summary>
    private string FindLine(string key)
    {
        var line = (source as IJsonLineInfo)?.LineNumber ?? 0;
        var current = source;
        foreach (var step in key.Split(PathSeparators, StringSplitOptions.RemoveEmptyEntries))
        {
            var next = current switch
            {
                JObject fields => fields.Property(step, StringComparison.OrdinalIgnoreCase),
                JArray items when int.TryParse(step, CultureInfo.InvariantCulture, out var i) => items.ElementAtOrDefault(i),
                _ => null,
            };
            if (next == null)
                break;
            line = ((IJsonLineInfo)next).LineNumber;
            current = next is JProperty property ? property.Value : next;
        }
        return line > 0 ? $":{line}" : "";
    }

    private static string ToText(JToken token) =>
        token is JValue value ? value.ToString(CultureInfo.InvariantCulture) : token.Type.ToString().ToLowerInvariant();

    internal static string ToCamelCase(string name) => char.ToLowerInvariant(name[0]) + name[1..];

    private void Set(object target, AuthoredMember member, object? value, string key)
    {
        try
        {
            member.Set(target, value);
        }
        catch (Exception error)
        {
            throw CreateError(key, error.Message, error);
        }
    }

    private ContentException CreateTypeError(JToken token, string key, string expected) => CreateError(key, $"'{ToText(token)}' is not {expected}.");

    private object ReadEnum(JToken token, Type type, string key)
    {
        var text = ToText(token);
        return text.Length > 0 && char.IsAsciiLetter(text[0]) && !text.Contains(',') && Enum.TryParse(type, text, ignoreCase: true, out var value)
            ? value
            : throw CreateError(key, $"'{text}' is not a valid {type.Name}; use one of {string.Join(", ", Enum.GetNames(type))}.");
    }

    private object ReadNumber(JToken token, Type type, string key)
    {
        // Decimals represent the text exactly. The number is only rounded afterwards, to the member's type.
        if (!decimal.TryParse(ToText(token), NumberStyles.Float, CultureInfo.InvariantCulture, out var number))
            throw CreateTypeError(token, key, "a number");
        if (type != typeof(float) && type != typeof(double) && type != typeof(decimal) && number != decimal.Truncate(number))
            throw CreateTypeError(token, key, "a whole number");
        try
        {
            return Convert.ChangeType(number, type, CultureInfo.InvariantCulture);
        }
        catch (Exception error) when (error is OverflowException or InvalidCastException)
        {
            throw CreateError(key, $"{ToText(token)} is out of range for {type.Name}.");
        }
    }

    private float[] ReadNumbers(JToken token, int count, string key)
    {
        var numbers = Split(token).Select(part => (float)ReadNumber(part, typeof(float), key)).ToArray();
        if (numbers.Length == count)
            return numbers;
        var advice = numbers.Length > count ? "; write decimals with a point, not a comma." : ".";
        throw CreateError(key, $"has {numbers.Length} numbers instead of {count}{advice}");
    }

    private object ReadList(JToken token, Type type, Type element, string key)
    {
        // In templates, a single child element can represent a list with one entry.
        var items = token is JObject ? [token] : Split(token);
        var values = items.Select((item, i) => Read(item, element, $"{key}[{i}]") ?? throw CreateError($"{key}[{i}]", "must have a value.")).ToArray();
        return values.Any(v => v is InstanceValue) ? new InstanceList(type, element, values) : ToList(type, element, values);
    }

    private IDictionary ReadMap(JToken token, Type from, Type to, string key)
    {
        if (token is not JObject entries)
            throw CreateTypeError(token, key, "a map");
        var map = (IDictionary)Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(from, to))!;
        foreach (var (name, value) in entries)
        {
            var path = $"{key}.{name}";
            map[Read(new JValue(name), from, path)!] = Read(value!, to, path) switch
            {
                null => throw CreateError(path, "must have a value."),
                InstanceValue => throw CreateError(path, "a map cannot contain parts of the template."),
                var read => read,
            };
        }
        return map;
    }

    internal static object ToList(Type type, Type element, object?[] values)
    {
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>))
        {
            var list = (IList)Activator.CreateInstance(type, values.Length)!;
            foreach (var value in values)
                list.Add(value);
            return list;
        }
        var array = Array.CreateInstance(element, values.Length);
        for (var i = 0; i < values.Length; i++)
            array.SetValue(values[i], i);
        return array;
    }

    private static IReadOnlyList<JToken> Split(JToken token) => token is JArray array
        ? [.. array]
        : [.. ToText(token).Split(ListSeparators, StringSplitOptions.RemoveEmptyEntries).Select(part => new JValue(part))];

    private object ReadAssetsByPrefix(string text, Type type, string key)
    {
        var member = type.GetGenericArguments()[0];
        return FindFirst(
            text,
            key,
            name => resolver.FindByPrefix(name, member).Any()
                ? Activator.CreateInstance(type, BindingFlags.Instance | BindingFlags.NonPublic, null, [name, resolver], null)
                : null,
            name => $"there is no {member.Name} whose name begins with '{name}_'",
            static () => []);
    }

    /// <summary>
    /// Finds an asset by a list of names separated by "|" and returns the first one that exists. The names after the first are
    /// substitutes for an asset that has not been made yet.
    /// </summary>
    private object FindFirst(string text, string key, Func<string, object?> find, Func<string, string> describeMissing, Func<IEnumerable<string>> list)
    {
        var choices = text.Split('|');
        for (var i = 0; i < choices.Length; i++)
        {
            if (find(choices[i]) is not { } found)
                continue;
            // One message is enough: if a sprite has not been drawn yet, the other sprites of the same object are usually missing too.
            if (i > 0 && !_usedFallback)
                resolver.Warnings.Add(CreateError(key, $"{describeMissing(choices[0])}; '{choices[i]}' stands in for it.").Message);
            _usedFallback |= i > 0;
            return found;
        }
        throw CreateError(key, describeMissing(choices[0]) + Spelling.Suggest(choices[0], list()));
    }

    private object ReadObject(JToken token, Type type, string key)
    {
        if (token is not JObject fields || type.IsAbstract || type.IsAssignableTo(typeof(Delegate)))
            throw CreateError(key, $"a {type.Name} cannot be made from '{ToText(token)}'.");
        var authored = AuthoredType.Of(type);
        var path = key.Length > 0 ? key + "." : "";
        var parameterKeys = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        var arguments = new object?[authored.Parameters.Length];
        foreach (var parameter in authored.Parameters)
            parameterKeys.Add(ToCamelCase(parameter.Name!));
        var values = ReadMembers(authored, fields, path, parameterKeys);
        for (var i = 0; i < arguments.Length; i++)
        {
            var parameter = authored.Parameters[i];
            var name = ToCamelCase(parameter.Name!);
            if (fields.GetValue(name, StringComparison.OrdinalIgnoreCase) is { } given)
                arguments[i] = Validate(Read(given, parameter.ParameterType, path + name), authored.ParameterRules[i], path + name);
            else
                arguments[i] = parameter.HasDefaultValue ? parameter.DefaultValue : throw CreateError(path + name, "is missing.");
        }
        if (arguments.Concat(values.Select(v => v.Value)).Any(v => v is InstanceValue))
            return new InstanceObject(authored, arguments, values);
        var created = authored.Create(arguments);
        foreach (var (member, value) in values)
            Set(created, member, value, path + member.Key);
        CheckComplete(created, authored, fields, path);
        Validate(created, authored.Rules, key);
        return created;
    }

    private object? Validate(object? value, AuthoredRuleAttribute[] rules, string key)
    {
        foreach (var rule in rules)
        {
            if (rule.FindMistake(value, key) is { } mistake)
                throw CreateError(mistake.Key, mistake.Problem);
        }
        return value;
    }

    private void CheckComplete(object created, AuthoredType type, JObject fields, string path)
    {
        foreach (var member in type.Members)
        {
            if (!member.HasAttribute
                && fields.GetValue(member.FileKey, StringComparison.OrdinalIgnoreCase) is null or { Type: JTokenType.Null }
                && member.IsUnset(created))
            {
                throw CreateError(path + member.FileKey, fields.ContainsKey(member.FileKey) ? "must have a value." : "is missing.");
            }
        }
    }
}
