using Google.Protobuf;
using NQuenda.Protos;
using Taloran.Benchmarks.Accounts;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

internal static class ClientExtensions
{
    public static Task<AuthenticateResponse> SignIn(this DeviceConnection client, string token) =>
        client.Request<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = token });

    /// <summary>Sends a request that must fail, and returns the error code.</summary>
    public static async Task<string> SendExpectingError(this DeviceConnection client, string route, IMessage request)
    {
        var response = await client.Send(route, request);
        Assert.Equal(Kind.Failure, response.Kind);
        return Error.Parser.ParseFrom(response.Msg.Data).Code;
    }
}
