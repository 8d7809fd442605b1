using Newtonsoft.Json;

namespace Quenda;

/// <summary>The error of a failed request.</summary>
public sealed record QuendaError(string Code, string Msg, IReadOnlyDictionary<string, string>? Metadata = null)
{
    /// <summary>The code of errors that arise inside the client.</summary>
    public const string QuendaInternalError = "QND-LIB-INT";

    /// <summary>The code when no answer came in time.</summary>
    public const string Timeout = nameof(QuendaResult.QcRcTimeout);

    internal static QuendaError Of(QuendaResult result) => new(result.ToString(), "Internal Quenda error");

    /// <summary>Reads what a server refused a request with.</summary>
    internal static QuendaError Read(byte[] body, ProtobufSerializer.SerializationFormat format)
    {
        try
        {
            if (format == ProtobufSerializer.SerializationFormat.Json)
            {
                // What it leaves out is empty, as in the other format.
                return JsonConvert.DeserializeObject<QuendaError>(System.Text.Encoding.UTF8.GetString(body)) is { Code: not null } read
                    ? new QuendaError(read.Code, read.Msg ?? "", read.Metadata ?? new Dictionary<string, string>())
                    : Of(QuendaResult.QcRcServerError);
            }
            var error = Protos.Error.Parser.ParseFrom(body);
            return new QuendaError(error.Code, error.Msg, error.Metadata);
        }
        catch (Exception)
        {
            return Of(QuendaResult.QcRcServerError);
        }
    }
}

/// <summary>The error of a failed connection.</summary>
public sealed record NetworkError(string Error, string Description)
{
    /// <summary>The code when the server could not prove who it is.</summary>
    public const string Untrusted = nameof(QuendaResult.QcRcError);

    /// <summary>The code when there is no certificate by which it could.</summary>
    public const string NoCertificate = nameof(QuendaResult.QcRcNoSuchFile);

    /// <summary>The code when there is no way to the server.</summary>
    public const string Unreachable = nameof(QuendaResult.QcRcTransError);

    /// <summary>The code when the server was silent for too long.</summary>
    public const string Timeout = nameof(QuendaResult.QcRcTimeout);
}

/// <summary>How a call to the server went; the names reach the game as the codes of errors.</summary>
internal enum QuendaResult
{
    QcRcOk = 0,
    QcRcError = -1,
    QcRcTimeout = -2,
    QcRcInvalidArg = -4,
    QcRcTransError = -7,
    QcRcInvalidRoute = -8,
    QcRcInvalidState = -9,
    QcRcReset = -11,
    QcRcServerError = -12,
    QcRcNoSuchFile = -14,
}
