using System.Collections.Specialized;
using Engine.Services;
using Qel.Modules.IAP.Networking;
using Qel.Modules.Networking;

namespace Qel.Modules.Tests;

public sealed class NetworkingTests : IDisposable
{
    private readonly TestDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Theory]
    [InlineData(503, 3, 503, "ProtocolError")]
    [InlineData(404, 1, 404, "ProtocolError")]
    [InlineData(0, 3, 0, "ConnectionError")]
    [InlineData(-2, 1, -2, "ConnectionError")]
    [InlineData(200, 1, 200, null)]
    public async Task Store_request_is_retried_immediately_if_the_server_is_unavailable(int status, int attempts, int expected, string? error)
    {
        _device.RespondWith(_ => status <= 0
            ? new WebResponse(0, [], status == 0 ? "Cannot connect" : "Request timeout")
            : TestDevice.TextResponse("not json", status));
        var sending = new PlatformNetworking(_device.Host, new PlatformNetworkingOptions(10, 3)).SendRequest<string[]>(
            HTTPMethod.Get, "https://example.com/rates?old=1", queryParams: new NameValueCollection { ["a"] = "1", ["b"] = "x&y" });
        Assert.Equal(attempts, _device.Requests.Count);
        Assert.All(_device.Requests, static r => Assert.Equal("https://example.com/rates?b=x%26y&a=1", r.Address.AbsoluteUri));

        var response = await sending;
        Assert.Equal((expected, error, status > 0), (response.StatusCode, response.Error, response.DeserializationException != null));
    }

    [Theory]
    [InlineData("89504E470D0A1A0A0000000D494845520000004000000020", 64, 32)]
    [InlineData("47494638396140002000000000000000000000000000000000", null, null)]
    [InlineData("", null, null)]
    public void Web_response_is_only_read_as_an_image_if_it_is_a_PNG(string head, int? width, int? height)
    {
        var picture = new SecureNetworking.Response(200, Convert.FromHexString(head)).DataAsTexture2D;
        Assert.Equal((width, height), (picture?.Width, picture?.Height));
    }

    [Theory]
    [InlineData(HTTPMethod.Get, "https://example.com", "please")]
    [InlineData(HTTPMethod.Post, "no address", "please")]
    [InlineData(HTTPMethod.Get, "https://example.com", null, int.MaxValue)]
    public async Task Invalid_requests_return_an_error_instead_of_throwing(HTTPMethod method, string url, string? body, int timeout = 0)
    {
        using var web = new HttpWebClient();
        _device.Responder = request => web.Send(request);
        var response = await new PlatformNetworking(_device.Host, new PlatformNetworkingOptions(timeout, 1)).SendRequest<string>(method, url, body: body);
        Assert.Equal(-1, response.StatusCode);
        Assert.NotNull(response.Error);
    }
}
