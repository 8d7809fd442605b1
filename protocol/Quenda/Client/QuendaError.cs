using Newtonsoft.Json;

namespace Quenda;

/// <summary>Why a request failed.</summary>
public sealed record QuendaError(string Code, string Msg, IReadOnlyDictionary<string, string>? Metadata = null)
{
    /// <summary>The code for errors inside the client.</summary>
    public const string QuendaInternalError = "QND-LIB-INT";

    /// <summary>The code if there was no response in time.</summary>
    public const string Timeout = nameof(QuendaResult.QcRcTimeout);

    internal static QuendaError Of(QuendaResult result) => new(result.ToString(), "Internal Quenda error");

    /// <summary>Reads the error with which a server has rejected a request.</summary>
    internal static QuendaError Read(byte[] body, ProtobufSerializer.SerializationFormat format)
    {
        try
        {
            if (format == ProtobufSerializer.SerializationFormat.Json)
            {
                // Only the code is required.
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

/// <summary>Why a connection failed.</summary>
public sealed record NetworkError(string Error, string Description)
{
    /// <summary>The code if the server could not prove its identity.</summary>
    public const string Untrusted = nameof(QuendaResult.QcRcError);

    /// <summary>The code if the file with the CA certificate does not exist.</summary>
    public const string NoCertificate = nameof(QuendaResult.QcRcNoSuchFile);

    /// <summary>The code if the server cannot be reached or the connection is lost.</summary>
    public const string Unreachable = nameof(QuendaResult.QcRcTransError);

    /// <summary>The code if the server did not respond in time.</summary>
    public const string Timeout = nameof(QuendaResult.QcRcTimeout);
}

/// <summary>The results of operations in the client. The game receives their names as error codes.</summary>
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
