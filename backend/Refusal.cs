using System.Globalization;
using Taloran.Shared.Protos;

namespace Taloran.Backend;

/// <summary>Ends a request without having changed anything. The code tells clients whether asking again would help.</summary>
public sealed class Refusal(string code, string message) : Exception(message)
{
    private const string FullCode = "KAR-503";

    public string Code { get; } = code;

    /// <summary>The same as a status of HTTP.</summary>
    public int Status => int.Parse(Code.AsSpan(4), CultureInfo.InvariantCulture);

    /// <summary>What it means to somebody who has not signed in: where there is no room for new players, they can only wait.</summary>
    public Refusal ForStrangers => Code == FullCode ? Closed(Message) : this;

    public static Refusal Invalid(string message) => new("KAR-400", message);

    public static Refusal Unknown(string message) => new("KAR-401", message);

    public static Refusal NotFound(string message) => new("KAR-404", message);

    public static Refusal Conflict(string message) => new("KAR-409", message);

    /// <summary>Tells another server that asking a different one may help.</summary>
    public static Refusal Misdirected(string message) => new(RefusalCodes.Misdirected, message);

    /// <summary>Shows players a maintenance break, after which their devices ask again.</summary>
    public static Refusal Closed(string message) => new("TVR-503", message);

    /// <summary>There is no room for what is asked; all else goes on.</summary>
    public static Refusal Full(string message) => new(FullCode, message);

    public static Refusal TooOften(string message) => new("KAR-429", message);
}
