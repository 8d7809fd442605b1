namespace Orvalis.Platform.Utilities;

/// <summary>
/// An error with a code for programs and a message for people. Two errors of the same type are equal if their codes and
/// messages match.
/// </summary>
public class Error(string code, string? message, IReadOnlyDictionary<string, object?>? metadata = null) : Exception(message ?? "")
{
    public string Code { get; } = code;

    public IReadOnlyDictionary<string, object?> Metadata { get; } = metadata ?? new Dictionary<string, object?>();

    public Error WithMetadata(IReadOnlyDictionary<string, object?>? metadata) => new(Code, Message, metadata);

    public override bool Equals(object? obj) => obj is Error other && other.GetType() == GetType() && (other.Code, other.Message) == (Code, Message);

    public override int GetHashCode() => HashCode.Combine(Code, Message);

    public override string ToString() => $"Error: [{Code}] {Message}" + string.Concat(Metadata.Select(static entry => $"\n- {entry.Key}: {entry.Value}"));
}
