using System.Globalization;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Reads a command's arguments one after another and rejects invalid ones.</summary>
internal sealed class ArgumentReader
{
    private readonly string[] _arguments;
    private int _next;

    private ArgumentReader(string[] arguments) => _arguments = arguments;

    /// <summary>The number of arguments that have not been read yet.</summary>
    public int Remaining => _arguments.Length - _next;

    /// <summary>Reads all arguments of a command. Throws if any are left over.</summary>
    public static T Read<T>(string[] arguments, Func<ArgumentReader, T> read)
    {
        var reader = new ArgumentReader(arguments);
        var all = read(reader);
        return reader.Remaining == 0 ? all : throw new InvalidArgumentException($"Unexpected argument '{arguments[reader._next]}'.");
    }

    /// <summary>Throws if a command that needs no arguments got some.</summary>
    public static void ExpectNone(string[] arguments) => Read(arguments, static _ => 0);

    /// <summary>Returns the next argument as a whole number greater than 0, or a default if there is none.</summary>
    public int ReadCount(int defaultValue)
    {
        if (Remaining == 0)
            return defaultValue;
        var argument = _arguments[_next++];
        return int.TryParse(argument, out var number) && number > 0
            ? number
            : throw new InvalidArgumentException($"'{argument}' is not a whole number greater than 0.");
    }

    /// <summary>
    /// Returns the next argument as a decimal number that is not negative, or a default if no argument is left.
    /// </summary>
    public double ReadAmount(double defaultValue)
    {
        if (Remaining == 0)
            return defaultValue;
        var argument = _arguments[_next++];
        return double.TryParse(argument, NumberStyles.Float, CultureInfo.InvariantCulture, out var amount) && amount >= 0
            ? amount
            : throw new InvalidArgumentException($"'{argument}' is not a number of at least 0.");
    }

    /// <summary>Returns the next argument, which must be one of the given names, or null if there is none.</summary>
    /// <param name="kind">What the names stand for, such as "map". Used in error messages.</param>
    public string? ReadName(string kind, IEnumerable<string> names) => Remaining == 0 ? null : Find(_arguments[_next++], kind, [.. names]);

    /// <summary>
    /// Returns the names in the next argument, which are separated by commas. "all", or no argument, stands for all names.
    /// </summary>
    /// <param name="kind">What the names stand for, such as "attack". Used in error messages.</param>
    public IReadOnlyList<string> ReadNames(string kind, IEnumerable<string> names)
    {
        var known = names.ToList();
        return Remaining == 0 || _arguments[_next++] is var word && word == "all" ? known : [.. word.Split(',').Select(name => Find(name, kind, known))];
    }

    public string? ReadMap(GameData game) => ReadName("map", game.MapDataset.Select(static map => map.Key));

    public BotProfile.DifficultyLevel? ReadLevel() =>
        ReadName("level", Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0).Select(static level => level.ToString())) is { } name
            ? Enum.Parse<BotProfile.DifficultyLevel>(name)
            : null;

    private static string Find(string name, string kind, List<string> known) =>
        known.Contains(name) ? name : throw new InvalidArgumentException($"Unknown {kind} '{name}'. Choose one of: {string.Join(", ", known)}.");
}

/// <summary>An argument is invalid. The message says why.</summary>
internal sealed class InvalidArgumentException(string message) : Exception(message);
