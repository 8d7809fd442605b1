using System.Collections;
using System.Globalization;
using System.Numerics;

namespace Engine.Content;

/// <summary>
/// A rule for the values that content files can give a member or parameter. By default, the rule applies to each entry of a list, map
/// or vector.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Parameter)]
public abstract class AuthoredRuleAttribute : Attribute
{
    /// <summary>The name of a property of the value. If set, the rule checks this property instead of the value itself.</summary>
    public string? Property { get; set; }

    /// <summary>Returns the first error in a value, with the key that causes it. Returns null if the value is valid.</summary>
    internal virtual (string Key, string Problem)? FindMistake(object? value, string key)
    {
        if (value is null or InstanceValue)
            return null;
        if (ListEntries(value, key) is { } entries)
            return entries.Select(entry => FindMistake(entry.Value, entry.Key)).FirstOrDefault(static found => found != null);
        if (Property != null)
            (value, key) = (value.GetType().GetProperty(Property)!.GetValue(value)!, $"{key}.{ValueReader.ToCamelCase(Property)}");
        return Validate(value) is { } problem ? (key, problem) : null;
    }

    /// <summary>Returns what is wrong with a value, or null if it is valid.</summary>
    protected abstract string? Validate(object value);

    private static IEnumerable<(string Key, object? Value)>? ListEntries(object value, string key) => value switch
    {
        string => null,
        IDictionary map => map.Keys.Cast<object>().Select(name => ($"{key}.{name}", map[name])),
        IEnumerable list => list.Cast<object?>().Select((entry, i) => ($"{key}[{i}]", entry)),
        Vector2 vector => ListEntries(new[] { vector.X, vector.Y }, key),
        Vector3 vector => ListEntries(new[] { vector.X, vector.Y, vector.Z }, key),
        _ => null,
    };
}

/// <summary>Limits a number to a range, which includes both ends. With a maximum of <see cref="int.MaxValue"/>, there is no upper limit.</summary>
public sealed class AuthoredRangeAttribute(double min, double max) : AuthoredRuleAttribute
{
    protected override string? Validate(object value)
    {
        var number = ((IConvertible)value).ToDouble(CultureInfo.InvariantCulture);
        // Limits for a float must be rounded like the float itself: 0.01f is below 0.01.
        var (low, high) = value is float ? ((float)min, (float)max) : (min, max);
        var bounded = max < int.MaxValue;
        if (number >= low && (number <= high || !bounded))
            return null;
        return bounded ? FormattableString.Invariant($"{value} is not between {min} and {max}.") : FormattableString.Invariant($"{value} is below {min}.");
    }
}

/// <summary>Requires that the first of two properties is not greater than the second.</summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct)]
public sealed class AuthoredOrderAttribute(string lower, string upper) : AuthoredRuleAttribute
{
    internal override (string Key, string Problem)? FindMistake(object? value, string key) =>
        value is not (null or InstanceValue) && Validate(value) is { } problem
            ? (key + (key.Length > 0 ? "." : "") + ValueReader.ToCamelCase(lower), problem)
            : null;

    protected override string? Validate(object value)
    {
        var (low, high) = (Read(value, lower), Read(value, upper));
        return low > high ? FormattableString.Invariant($"{low} is above the {high} of '{ValueReader.ToCamelCase(upper)}'.") : null;
    }

    private static double Read(object value, string member) =>
        ((IConvertible)value.GetType().GetProperty(member)!.GetValue(value)!).ToDouble(CultureInfo.InvariantCulture);
}

/// <summary>Limits the number of entries in a list or map.</summary>
/// <param name="meaning">An explanation for the error message, such as "common, rare and epic".</param>
public sealed class AuthoredCountAttribute(int min, int max = int.MaxValue, string meaning = "") : AuthoredRuleAttribute
{
    internal override (string Key, string Problem)? FindMistake(object? value, string key) =>
        value is ICollection list && Validate(list.Count) is { } problem ? (key, problem) : null;

    protected override string? Validate(object value)
    {
        var count = (int)value;
        if (count >= min && count <= max)
            return null;
        var expected = min == max ? $"{min}" : count < min ? $"at least {min}" : $"at most {max}";
        return (count == 0 ? "is empty" : $"has {count} entries") + $", but needs {expected}{(meaning.Length > 0 ? ": " + meaning : "")}.";
    }
}

/// <summary>Requires a string that is not blank.</summary>
public sealed class AuthoredTextAttribute : AuthoredRuleAttribute
{
    internal override (string Key, string Problem)? FindMistake(object? value, string key) => base.FindMistake(value ?? "", key);

    protected override string? Validate(object value) => string.IsNullOrWhiteSpace((string)value) ? "is empty." : null;
}
