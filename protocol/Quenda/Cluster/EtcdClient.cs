/*
 * Talks to etcd over HTTP with JSON bodies, in which keys and values are Base64. Short operations
 * go through Post, which limits each to three seconds including the reading of the response. Watch
 * calls Send directly and reads its response line by line, so only the caller's token ends it. A
 * lease from Grant is passed to Put and kept alive with KeepAlive; when it ends, the values stored
 * with it disappear.
 */
using System.Runtime.CompilerServices;
using System.Text;
using Newtonsoft.Json.Linq;

namespace NQuenda;

/// <summary>An etcd client that uses the JSON gateway.</summary>
internal sealed class EtcdClient(string endpoint) : IDisposable
{
    private static readonly TimeSpan ResponseTimeout = TimeSpan.FromSeconds(3);

    // No timeout: a watch lasts until it is cancelled.
    private readonly HttpClient _http = new() { BaseAddress = new Uri(endpoint), Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Creates a lease. Values with this lease disappear unless it is renewed in time.</summary>
    public async Task<long> Grant(int seconds, CancellationToken token) => (long)(await Post("lease/grant", new JObject { ["TTL"] = seconds }, token))["ID"]!;

    /// <summary>Renews a lease. Returns false if it has expired.</summary>
    public async Task<bool> KeepAlive(long lease, CancellationToken token) =>
        ((long?)(await Post("lease/keepalive", new JObject { ["ID"] = lease }, token))["result"]?["TTL"] ?? 0) > 0;

    public Task Revoke(long lease, CancellationToken token) => Post("lease/revoke", new JObject { ["ID"] = lease }, token);

    public Task Put(string key, string value, long lease, CancellationToken token) =>
        Post("kv/put", new JObject { ["key"] = Encode(key), ["value"] = Encode(value), ["lease"] = lease }, token);

    /// <summary>Reads all values whose keys start with a prefix, and the current revision of the store.</summary>
    public async Task<(Dictionary<string, string> Values, long Revision)> Read(string prefix, CancellationToken token)
    {
        var response = await Post("kv/range", CreateRange(prefix), token);
        // The gateway leaves out empty fields, so a prefix without any keys has no "kvs" and gives
        // an empty dictionary.
        var values = (response["kvs"] ?? new JArray()).ToDictionary(static pair => Decode(pair["key"]), static pair => Decode(pair["value"]));
        return (values, (long)response["header"]!["revision"]!);
    }

    /// <summary>Returns all changes to keys with a prefix, starting from a revision. Deleted values are null.</summary>
    public async IAsyncEnumerable<(string Key, string? Value)> Watch(string prefix, long revision, [EnumeratorCancellation] CancellationToken token)
    {
        var wanted = CreateRange(prefix);
        // The start revision is included. To continue after Read without a gap or a repetition,
        // pass its revision plus one.
        wanted["start_revision"] = revision;
        using var response = await Send("watch", new JObject { ["create_request"] = wanted }, token);
        using var lines = new StreamReader(await response.Content.ReadAsStreamAsync(token));
        while (await lines.ReadLineAsync(token) is { } line)
        {
            // Each line is one JSON object. One without a "result" reports an error, and the
            // exception tells the reader that no more changes will come.
            var result = JObject.Parse(line)["result"] ?? throw new HttpRequestException("The watch has failed.");
            if (result["canceled"]?.Value<bool>() == true)
                throw new HttpRequestException("The watch was cancelled.");
            // A message without events, such as the confirmation of the watch, yields nothing. The
            // type is left out for a put because that is the default value, so only DELETE is
            // tested.
            foreach (var change in result["events"] ?? new JArray())
                yield return (Decode(change["kv"]!["key"]), (string?)change["type"] == "DELETE" ? null : Decode(change["kv"]!["value"]));
        }
    }

    public void Dispose() => _http.Dispose();

    private static string Encode(string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));

    private static string Decode(JToken? text) => Encoding.UTF8.GetString(Convert.FromBase64String((string?)text ?? ""));

    private static JObject CreateRange(string prefix)
    {
        var end = Encoding.UTF8.GetBytes(prefix);
        // The range excludes its end, so raising the last byte covers exactly the keys with the
        // prefix: "ab" reads from "ab" up to, but not including, "ac". The prefix must not be
        // empty, or the index throws. The byte can't overflow, because UTF-8 never contains 0xFF.
        end[^1]++;
        return new JObject { ["key"] = Encode(prefix), ["range_end"] = Convert.ToBase64String(end) };
    }

    private async Task<JObject> Post(string operation, JObject body, CancellationToken token)
    {
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(token);
        timeout.CancelAfter(ResponseTimeout);
        using var response = await Send(operation, body, timeout.Token);
        return JObject.Parse(await response.Content.ReadAsStringAsync(timeout.Token));
    }

    private async Task<HttpResponseMessage> Send(string operation, JObject body, CancellationToken token)
    {
        var request = new HttpRequestMessage(HttpMethod.Post, $"v3/{operation}")
        {
            Content = new StringContent(body.ToString(), Encoding.UTF8, "application/json"),
        };
        // Returns as soon as the headers arrive. Waiting for the whole body would block a watch,
        // whose body stays open.
        return (await _http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, token)).EnsureSuccessStatusCode();
    }
}
