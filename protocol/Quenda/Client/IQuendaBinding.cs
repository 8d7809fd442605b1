namespace Quenda;

/// <summary>The transport of one client. Its listener is called through the dispatcher.</summary>
public interface IQuendaBinding : IDisposable
{
    /// <summary>Runs all calls of the listener on its own thread.</summary>
    IQuendaQueueDispatcher? QueueDispatcher { get; set; }

    QuendaClientState State { get; }

    /// <summary>The round-trip time in milliseconds.</summary>
    int Quality { get; }

    /// <summary>The format in which the server wants its messages.</summary>
    ProtobufSerializer.SerializationFormat ClientSerializer { get; }

    /// <param name="enableTls">Whether the server must prove who it is; without that only this machine can be reached.</param>
    /// <param name="enableReconnect">Whether a lost connection is made again.</param>
    /// <param name="connTimeout">The seconds that connecting may take.</param>
    /// <param name="listener">Hears the answers and all that happens to the connection.</param>
    void CreateClient(bool enableTls, bool enableReconnect, int connTimeout, IQuendaListener listener);

    /// <summary>Trusts only one certificate authority, given by its file's path or its name among the game's content.</summary>
    void SetCertificateName(string fileName);

    /// <summary>Trusts only one certificate authority, whose file has this full path.</summary>
    void SetCertificatePath(string path);

    void Connect(string host, int port, string? handshakeOpts);

    void Disconnect();

    /// <param name="repeats">The request that this one repeats, or 0.</param>
    void Request(string route, byte[] body, uint reqtId, int timeout, uint repeats = 0);

    /// <param name="timeout">The seconds after which it need not leave any more.</param>
    void Notify(string route, byte[] body, int timeout);

    /// <summary>Public key pinning: from now on a server must show a pinned key; this pins that of a certificate in PEM form.</summary>
    void AddPinnedPublicKeyFromCertificateString(string certificate);

    /// <inheritdoc cref="AddPinnedPublicKeyFromCertificateString"/>
    /// <param name="fileName">The certificate's path or its name among the game's content.</param>
    void AddPinnedPublicKeyFromCertificateFile(string fileName);

    void SkipKeyPinCheck(bool skip);

    void ClearPinnedPublicKeys();
}

/// <summary>Hears what arrives over a connection, and what happens to it.</summary>
public interface IQuendaListener
{
    void OnRequestResponse(uint id, byte[] body);

    void OnRequestError(uint id, QuendaError error);

    void OnNetworkEvent(QuendaNetWorkState state, NetworkError? error);

    void OnUserDefinedPush(string route, byte[] serializedBody);
}
