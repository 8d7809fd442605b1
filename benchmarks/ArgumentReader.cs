using System.Globalization;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Takes what a command was given, word by word, and refuses whatever nothing is called.</summary>
internal sealed class ArgumentReader
{
    private readonly string[] _arguments;
    private int _next;

    private ArgumentReader(string[] arguments) => _arguments = arguments;

    /// <summary>How many words are left.</summary>
    public int Remaining => _arguments.Length - _next;

    /// <summary>Reads all that a command was given, and refuses what is left over.</summary>
    public static T Read<T>(string[] arguments, Func<ArgumentReader, T> read)
    {
        var reader = new ArgumentReader(arguments);
        var all = read(reader);
        return reader.Remaining == 0 ? all : throw new InvalidArgumentException($"'{arguments[reader._next]}' is one word too many.");
    }

    /// <summary>Refuses whatever a command was given that takes nothing.</summary>
    public static void ExpectNone(string[] arguments) => Read(arguments, static _ => 0);

    /// <summary>The next word as a number from 1, or another one when there is no word.</summary>
    public int ReadCount(int defaultValue)
    {
        if (Remaining == 0)
            return defaultValue;
        var argument = _arguments[_next++];
        return int.TryParse(argument, out var number) && number > 0 ? number : throw new InvalidArgumentException($"'{argument}' is no number from 1.");
    }

    /// <summary>The next word as a number from 0, with a fraction or without, or another one when there is no word.</summary>
    public double ReadAmount(double defaultValue)
    {
        if (Remaining == 0)
            return defaultValue;
        var argument = _arguments[_next++];
        return double.TryParse(argument, NumberStyles.Float, CultureInfo.InvariantCulture, out var amount) && amount >= 0 ? amount : throw new InvalidArgumentException($"'{argument}' is no number from 0.");
    }

    /// <summary>The next word if it is one of some names, or null when there is no word.</summary>
    /// <param name="kind">What the names stand for.</param>
    public string? ReadName(string kind, IEnumerable<string> names) => Remaining == 0 ? null : Find(_arguments[_next++], kind, [.. names]);

    /// <summary>The names in the next word, with commas between them. "all", like no word at all, means every one.</summary>
    /// <param name="kind">What a name stands for.</param>
    public IReadOnlyList<string> ReadNames(string kind, IEnumerable<string> names)
    {
        var known = names.ToList();
        return Remaining == 0 || _arguments[_next++] is var word && word == "all" ? known : [.. word.Split(',').Select(name => Find(name, kind, known))];
    }

    public string? ReadMap(GameData game) => ReadName("field", game.MapDataset.Select(static map => map.Key));

    public BotProfile.DifficultyLevel? ReadLevel() =>
        ReadName("level", Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0).Select(static level => level.ToString())) is { } name
            ? Enum.Parse<BotProfile.DifficultyLevel>(name)
            : null;

    private static string Find(string name, string kind, List<string> known) =>
        known.Contains(name) ? name : throw new InvalidArgumentException($"There is no {kind} '{name}', only {string.Join(", ", known)}.");
}

/// <summary>A command was given something that it does not know; the message says what.</summary>
internal sealed class InvalidArgumentException(string message) : Exception(message);
