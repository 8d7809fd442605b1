/*
 * Builds responses that carry an error instead of data, so that a failed call still returns an
 * ordinary response.
 */
using NQuenda.Protos;

namespace NQuenda;

/// <summary>The error codes of calls between servers.</summary>
internal static class ErrorCodes
{
    public const string NotFound = "QND-404";
    public const string Failed = "QND-500";
    public const string Timeout = "QND-504";

    public static Response CreateResponse(string code, string message) => new() { Error = new Error { Code = code, Msg = message } };
}
