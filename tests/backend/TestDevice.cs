using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using Google.Protobuf;
using NQuenda.Protos;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

/// <summary>Speaks with the servers as a game does.</summary>
internal sealed class TestDevice : IDisposable
{
    private readonly SslStream _stream;
    private ulong _lastId;

    private TestDevice(SslStream stream) => _stream = stream;

    /// <summary>The stream below, for those who want to send nonsense.</summary>
    public Stream Stream => _stream;

    public static async Task<TestDevice> Connect(int port, X509ChainPolicy trust)
    {
        var client = new TcpClient();
        await client.ConnectAsync("127.0.0.1", port);
        var stream = new SslStream(client.GetStream());
        await stream.AuthenticateAsClientAsync(new SslClientAuthenticationOptions { TargetHost = "localhost", CertificateChainPolicy = trust });
        stream.ReadTimeout = 10_000;
        var device = new TestDevice(stream);
        new Frame { Kind = Kind.Hello, Hello = new Hello { Version = 1 } }.WriteDelimitedTo(stream);
        Assert.Equal(Kind.Welcome, device.Receive().Kind);
        return device;
    }

    public Frame Receive() => Frame.Parser.ParseDelimitedFrom(_stream);

    /// <summary>Sends a request and answers its number.</summary>
    /// <param name="firstTry">The number of the request that this one repeats.</param>
    public ulong Send(string route, IMessage ask, ulong? firstTry = null)
    {
        var message = new Msg { Id = ++_lastId, Type = MsgType.MsgRequest, Route = "metagame." + route, Data = ask.ToByteString(), Reply = $"{firstTry}" };
        new Frame { Kind = Kind.Message, Msg = message }.WriteDelimitedTo(_stream);
        return _lastId;
    }

    public T Ask<T>(string route, IMessage ask) where T : IMessage<T>, new()
    {
        Send(route, ask);
        var answer = Receive();
        Assert.Equal(Kind.Message, answer.Kind);
        var reply = new T();
        reply.MergeFrom(answer.Msg.Data);
        return reply;
    }

    /// <summary>Asks for something impossible and answers the code of the refusal.</summary>
    public string AskInVain(string route, IMessage ask)
    {
        Send(route, ask);
        var answer = Receive();
        Assert.Equal(Kind.Failure, answer.Kind);
        return Error.Parser.ParseFrom(answer.Msg.Data).Code;
    }

    /// <summary>Waits until the server ends the line.</summary>
    public bool IsHungUp()
    {
        try
        {
            return _stream.ReadByte() < 0;
        }
        catch (IOException error)
        {
            return error.InnerException is SocketException { SocketErrorCode: SocketError.ConnectionReset };
        }
    }

    public AuthenticateResponse SignUp() => Ask<AuthenticateResponse>("playerHandler.create", new CreatePlayerRequest { Locale = "DE" });

    public AuthenticateResponse SignIn(string token) => Ask<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = token });

    public void Dispose() => _stream.Dispose();
}
