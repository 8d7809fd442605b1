namespace Taloran.Shared.Protos;

/// <summary>What an error code means for the caller.</summary>
public static class ApiErrorCodes
{
    /// <summary>Another server may be able to handle the request.</summary>
    public const string Misdirected = "TVR-421";

    /// <summary>A player cancelled the battle during its setup, so neither player has tried to join.</summary>
    public const string Cancelled = "KAR-410";

    /// <summary>Whether callers must not retry the request.</summary>
    public static bool IsFinal(string code) => code.Contains("KAR", StringComparison.Ordinal);
}
