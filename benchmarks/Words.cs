using System.Globalization;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Takes what a command was given, word by word, and refuses whatever nothing is called.</summary>
internal sealed class Words
{
    private readonly string[] _words;
    private int _next;

    private Words(string[] words) => _words = words;

    /// <summary>How many words are left.</summary>
    public int Left => _words.Length - _next;

    /// <summary>Reads all that a command was given, and refuses what is left over.</summary>
    public static T Read<T>(string[] arguments, Func<Words, T> read)
    {
        var words = new Words(arguments);
        var all = read(words);
        return words.Left == 0 ? all : throw new UnknownWordException($"'{arguments[words._next]}' is one word too many.");
    }

    /// <summary>Refuses whatever a command was given that takes nothing.</summary>
    public static void ReadNone(string[] arguments) => Read(arguments, static _ => 0);

    /// <summary>The next word as a number from 1, or another one when there is no word.</summary>
    public int Number(int otherwise)
    {
        if (Left == 0)
            return otherwise;
        var word = _words[_next++];
        return int.TryParse(word, out var number) && number > 0 ? number : throw new UnknownWordException($"'{word}' is no number from 1.");
    }

    /// <summary>The next word as a number from 0, with a fraction or without, or another one when there is no word.</summary>
    public double Amount(double otherwise)
    {
        if (Left == 0)
            return otherwise;
        var word = _words[_next++];
        return double.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out var amount) && amount >= 0 ? amount : throw new UnknownWordException($"'{word}' is no number from 0.");
    }

    /// <summary>The next word if it is one of some names, or null when there is no word.</summary>
    /// <param name="kind">What the names stand for.</param>
    public string? Name(string kind, IEnumerable<string> names) => Left == 0 ? null : Find(_words[_next++], kind, [.. names]);

    /// <summary>The names in the next word, with commas between them. "all", like no word at all, means every one.</summary>
    /// <param name="kind">What a name stands for.</param>
    public IReadOnlyList<string> Names(string kind, IEnumerable<string> names)
    {
        var known = names.ToList();
        return Left == 0 || _words[_next++] is var word && word == "all" ? known : [.. word.Split(',').Select(name => Find(name, kind, known))];
    }

    public string? Field(GameData game) => Name("field", game.MapDataset.Select(static map => map.Key));

    public BotProfile.DifficultyLevel? Level() =>
        Name("level", Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0).Select(static level => level.ToString())) is { } name
            ? Enum.Parse<BotProfile.DifficultyLevel>(name)
            : null;

    private static string Find(string word, string kind, List<string> known) =>
        known.Contains(word) ? word : throw new UnknownWordException($"There is no {kind} '{word}', only {string.Join(", ", known)}.");
}

/// <summary>A command was given something that it does not know; the message says what.</summary>
internal sealed class UnknownWordException(string message) : Exception(message);
