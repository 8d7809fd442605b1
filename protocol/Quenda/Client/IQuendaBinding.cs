namespace Quenda;

/// <summary>The transport of a client. Calls its listener through the dispatcher, or immediately if a request cannot be sent.</summary>
public interface IQuendaBinding : IDisposable
{
    /// <summary>Runs the listener's callbacks.</summary>
    IQuendaQueueDispatcher? QueueDispatcher { get; set; }

    QuendaClientState State { get; }

    /// <summary>The round-trip time in milliseconds.</summary>
    int Quality { get; }

    /// <summary>The message format that the server requires.</summary>
    ProtobufSerializer.SerializationFormat ClientSerializer { get; }

    /// <param name="enableTls">Whether the server must prove its identity. If not, only servers on this computer can be reached.</param>
    /// <param name="enableReconnect">Whether to reconnect when the connection is lost.</param>
    /// <param name="connTimeout">The timeout for connecting, in seconds.</param>
    /// <param name="listener">Receives responses, pushed messages and changes of the connection.</param>
    void CreateClient(bool enableTls, bool enableReconnect, int connTimeout, IQuendaListener listener);

    /// <summary>Trusts only one certificate authority (CA). The file name is a full path or relative to the content folder.</summary>
    void SetCertificateName(string fileName);

    /// <summary>Trusts only the certificate authority (CA) in the file with this full path.</summary>
    void SetCertificatePath(string path);

    void Connect(string host, int port, string? handshakeOpts);

    void Disconnect();

    /// <param name="repeats">The id of the request that this one repeats after a timeout, or 0.</param>
    void Request(string route, byte[] body, uint reqtId, int timeout, uint repeats = 0);

    /// <param name="timeout">If the message has not been sent after this many seconds, it is discarded.</param>
    void Notify(string route, byte[] body, int timeout);

    /// <summary>
    /// Pins the public key of a certificate in PEM format. From then on, the certificate chain of a server must contain a pinned
    /// key.
    /// </summary>
    void AddPinnedPublicKeyFromCertificateString(string certificate);

    /// <inheritdoc cref="AddPinnedPublicKeyFromCertificateString"/>
    /// <param name="fileName">The full path of the certificate, or its path in the content folder.</param>
    void AddPinnedPublicKeyFromCertificateFile(string fileName);

    void SkipKeyPinCheck(bool skip);

    void ClearPinnedPublicKeys();
}

/// <summary>Receives the messages of a connection and changes of its state.</summary>
public interface IQuendaListener
{
    void OnRequestResponse(uint id, byte[] body);

    void OnRequestError(uint id, QuendaError error);

    void OnNetworkEvent(QuendaNetWorkState state, NetworkError? error);

    void OnUserDefinedPush(string route, byte[] serializedBody);
}
