using System.Globalization;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Takes what a command was given, word by word, and refuses whatever nothing is called.</summary>
internal sealed class Words(string[] arguments)
{
    private int _next;

    /// <summary>How many words are left.</summary>
    public int Left => arguments.Length - _next;

    /// <summary>The next word as a number from 1, or another one when there is no word.</summary>
    public int Number(int otherwise)
    {
        if (Left == 0)
            return otherwise;
        var word = arguments[_next++];
        return int.TryParse(word, out var number) && number > 0 ? number : throw new UnknownWordException($"'{word}' is no number from 1.");
    }

    /// <summary>The next word as a number from 0, with a fraction or without, or another one when there is no word.</summary>
    public double Amount(double otherwise)
    {
        if (Left == 0)
            return otherwise;
        var word = arguments[_next++];
        return double.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out var amount) && amount >= 0 ? amount : throw new UnknownWordException($"'{word}' is no number from 0.");
    }

    /// <summary>The next word if it is one of some names, or null when there is no word.</summary>
    /// <param name="kind">What the names stand for.</param>
    public string? Name(string kind, IEnumerable<string> names)
    {
        if (Left == 0)
            return null;
        var (word, known) = (arguments[_next++], names.ToList());
        return known.Contains(word) ? word : throw new UnknownWordException($"There is no {kind} '{word}', only {string.Join(", ", known)}.");
    }

    public string? Field(GameData game) => Name("field", game.MapDataset.Select(static map => map.Key));

    public BotProfile.DifficultyLevel? Level() =>
        Name("level", Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0).Select(static level => level.ToString())) is { } name
            ? Enum.Parse<BotProfile.DifficultyLevel>(name)
            : null;
}

/// <summary>A command was given something that it does not know; the message says what.</summary>
internal sealed class UnknownWordException(string message) : Exception(message);
