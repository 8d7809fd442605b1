using Google.Protobuf;
using NQuenda.Protos;
using Taloran.Benchmarks.Accounts;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

internal static class DeviceExtensions
{
    public static Task<AuthenticateResponse> SignIn(this DeviceLine device, string token) =>
        device.Ask<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = token });

    /// <summary>Asks for something impossible and answers the code of the refusal.</summary>
    public static async Task<string> AskInVain(this DeviceLine device, string route, IMessage ask)
    {
        var answer = await device.Send(route, ask);
        Assert.Equal(Kind.Failure, answer.Kind);
        return Error.Parser.ParseFrom(answer.Msg.Data).Code;
    }
}
