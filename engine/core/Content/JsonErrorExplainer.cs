using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Engine.Content;

/// <summary>Turns errors from the JSON reader into advice for authors.</summary>
internal static partial class JsonErrorExplainer
{
    private const string MissingValue = "there should be a value instead of this:";
    private const string MissingComma = "a comma is missing before this:";
    private const string MissingColon = "a colon is missing before this:";
    private const string MissingKey = "there should be a key instead of this:";
    private const string MissingQuotes = "text needs quotation marks.";

    // The beginnings of the reader's messages, each with advice for authors.
    private static readonly (string Beginning, string Advice)[] KnownErrors =
    [
        ("After parsing a value an unexpected character was encountered:", MissingComma),
        ("Unexpected character encountered while parsing number:", "there should be a comma instead of this:"),
        ("Invalid character after parsing property name. Expected ':' but got:", MissingColon),
        ("Invalid property identifier character:", MissingKey),
        ("Invalid JavaScript property identifier character:", MissingKey),
        ("Unexpected character encountered while parsing value:", MissingValue),
        ("Additional text encountered after finished reading JSON content:", "the last bracket was closed before this:"),
        ("Error parsing", MissingQuotes),
        ("Unexpected end", "a bracket is not closed."),
    ];

    /// <summary>Returns the line of the error and what is wrong there.</summary>
    public static (int Line, string Problem) Explain(JsonReaderException error, string text)
    {
        if (string.IsNullOrWhiteSpace(text))
            return (1, "is empty.");
        // Finds the first line with an odd number of quotation marks. The reader only notices the error at the next quotation mark, which can be far below.
        var open = Array.FindIndex(text.Split('\n'), static line => int.IsOddInteger(line.Replace(@"\\", "").Replace("\\\"", "").Count('"'))) + 1;
        if (open > 0 && open <= error.LineNumber)
            return (open, "a quotation mark is missing.");
        if (DuplicateKey().Match(error.Message) is { Success: true } twice)
            return (error.LineNumber, $"'{twice.Groups[1].Value}' appears twice.");
        if (WrongBracket().Match(error.Message) is { Success: true } bracket)
            return (error.LineNumber, bracket.Groups[1].Value == "Array" ? "a } is missing before this: ]." : "a ] is missing before this: }.");
        var message = error.Message.Split(" Path '")[0];
        var (beginning, advice) = KnownErrors.FirstOrDefault(known => message.StartsWith(known.Beginning, StringComparison.Ordinal));
        if (beginning == null)
            return (error.LineNumber, message);
        var culprit = advice.EndsWith(':') ? message[beginning.Length..] : "";
        if (culprit.IndexOfAny(['“', '”', '„']) >= 0)
            return (error.LineNumber, "quotation marks must be straight: \".");
        if (advice is MissingColon or MissingKey && DecimalComma().Match(text.Split('\n')[error.LineNumber - 1]) is { Success: true } number)
            return (error.LineNumber, $"a number needs a point instead of a comma: {number.Value.Replace(',', '.')}.");
        if (advice == MissingComma && text.Split('\n')[error.LineNumber - 1] is var line && error.LinePosition < line.Length)
        {
            if (error.LinePosition > 0 && line[error.LinePosition - 1] == '"' && char.IsLetter(line[error.LinePosition]))
                return (error.LineNumber, "quotation marks inside text must be written as \\\".");
            // A colon in a list means that the list was not closed, because only objects have keys.
            if (line[error.LinePosition] == ':' && error.Path?.EndsWith(']') == true && LastString().Match(line[..error.LinePosition]) is { Success: true } key)
                return (error.LineNumber, $"a ] is missing before this: {key.Value}.");
            if (QuotedString().Match(line, error.LinePosition) is { Success: true } next)
                return (error.LineNumber, $"{advice} {next.Value}.");
        }
        return (error.LineNumber, advice == MissingValue && culprit.Any(char.IsLetter) ? MissingQuotes : advice + culprit);
    }

    [GeneratedRegex("^Property with the name '(.+)' already exists")]
    private static partial Regex DuplicateKey();

    [GeneratedRegex("^JsonToken End(Array|Object) is not valid for closing")]
    private static partial Regex WrongBracket();

    [GeneratedRegex(@"(?<=: *-?)\d+,\d+")]
    private static partial Regex DecimalComma();

    [GeneratedRegex("\"[^\"]*\"(?=\\s*$)")]
    private static partial Regex LastString();

    [GeneratedRegex("\\G\"[^\"]*\"")]
    private static partial Regex QuotedString();
}
