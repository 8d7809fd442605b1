namespace Taloran.Shared.Protos;

/// <summary>What the code of a refusal tells the one who asked.</summary>
public static class ApiErrorCodes
{
    /// <summary>Another server may know what this one does not.</summary>
    public const string Misdirected = "TVR-421";

    /// <summary>Whether the answer stays the same however often one asks.</summary>
    public static bool IsFinal(string code) => code.Contains("KAR", StringComparison.Ordinal);
}
