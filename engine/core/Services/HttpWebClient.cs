namespace Engine.Services;

/// <summary>Sends requests over the network.</summary>
public sealed class HttpWebClient : IWebClient
{
    // A redirect is an answer like any other: what a request carries is for nobody but the machine it names.
    private static readonly HttpClient Client = new(new SocketsHttpHandler { AllowAutoRedirect = false, UseCookies = false }) { Timeout = Timeout.InfiniteTimeSpan };

    public async Task<WebAnswer> Send(WebQuestion question, CancellationToken token = default)
    {
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(token);
        patience.CancelAfter(question.Patience);
        try
        {
            using var request = CreateRequest(question);
            using var response = await Client.SendAsync(request, patience.Token).ConfigureAwait(false);
            var body = await response.Content.ReadAsByteArrayAsync(patience.Token).ConfigureAwait(false);
            var status = (int)response.StatusCode;
            return new WebAnswer(status, body, response.IsSuccessStatusCode ? null : $"HTTP {status} {response.ReasonPhrase}");
        }
        catch (OperationCanceledException) when (!token.IsCancellationRequested)
        {
            return new WebAnswer(0, [], "Request timeout");
        }
        catch (Exception error) when (error is HttpRequestException or IOException or NotSupportedException or InvalidOperationException or FormatException)
        {
            return new WebAnswer(0, [], error.Message);
        }
    }

    private static HttpRequestMessage CreateRequest(WebQuestion question)
    {
        var request = new HttpRequestMessage(new HttpMethod(question.Method), question.Address);
        if (question.Body.Length > 0)
            request.Content = new ByteArrayContent(question.Body);
        foreach (var (name, value) in question.Headers)
        {
            if (request.Headers.TryAddWithoutValidation(name, value))
                continue;
            // Some servers want to hear the type of a body even where there is none, and only content can have a type.
            request.Content ??= new ByteArrayContent([]);
            request.Content.Headers.TryAddWithoutValidation(name, value);
        }
        return request;
    }
}
