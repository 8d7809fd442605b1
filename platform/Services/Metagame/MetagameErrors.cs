using Orvalis.Platform.Utilities;
using Quenda;

namespace Orvalis.Platform;

/// <summary>Why a request to the metagame servers failed. Two errors are equal if all their values match.</summary>
public sealed class MetagameServerError(string? code, string? message, IReadOnlyDictionary<string, string>? metadata = null) : Exception(message)
{
    public string? Code { get; } = code;

    public IReadOnlyDictionary<string, string> Metadata { get; } = metadata ?? new Dictionary<string, string>();

    public override bool Equals(object? obj) =>
        obj is MetagameServerError other
            && (other.Code, other.Message) == (Code, Message)
            && new DictionaryComparer<string, string>().Equals(other.Metadata, Metadata);

    public override int GetHashCode() => HashCode.Combine(Code, Message);

    public override string ToString() => $"MetagameServerError: Code={Code}, Metadata={{{string.Join(", ", Metadata)}}}, Exception={base.ToString()}";
}

/// <summary>Why the connection to the metagame servers failed or ended.</summary>
public sealed class MetagameConnectionError(string code, string message) : Exception(message)
{
    /// <summary>The code of an error if the network has not reported one.</summary>
    internal const string ClientErrorCode = "TBD";

    public string Code { get; } = code;

    internal static MetagameConnectionError From(NetworkError? error) => new(error?.Error ?? ClientErrorCode, error?.Description ?? "");

    public override string ToString() => $"MetagameConnectionError: Code={Code}, Exception={base.ToString()}";
}
