using System.Text;
using Engine;
using Engine.Services;
using Engine.Tests;
using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Qel.Modules.Device;
using Taloran.Protocol.Tests.Quenda;

namespace Orvalis.Platform.Tests;

/// <summary>A host with simulated servers for the platform, a clock that tests control, and a record of the log.</summary>
internal sealed class TestWorld : IWebClient, IDisposable
{
    private readonly Dictionary<string, Func<WebRequest, WebResponse>> _handlers = [];
    private readonly TestNetwork? _network;
    private readonly bool _ownsFolder;

    /// <param name="overNetwork">Whether requests use a real network connection.</param>
    public TestWorld(string? folder = null, IWebClient? web = null, string version = "1.4.0", bool overNetwork = false)
    {
        _network = overNetwork ? new TestNetwork(request => Send(request)) : null;
        _ownsFolder = folder == null;
        Folder = folder ?? Directory.CreateTempSubdirectory("platform-").FullName;
        var log = new Log(LogOutput);
        log.Received += entry => LogEntries.Add(entry);
        Host = new EngineHost(new HostSettings
        {
            DataFolder = Folder,
            Web = web ?? _network?.Web ?? (IWebClient)this,
            Clock = Clock,
            Log = log,
            Version = version,
            ResourcesFolder = Path.Combine(Folder, "resources"),
        });
        DeviceClasses.Register(Host);
    }

    public string Folder { get; }

    public TestClock Clock { get; } = new();

    public EngineHost Host { get; }

    public StringWriter LogOutput { get; } = new();

    public List<LogEntry> LogEntries { get; } = [];

    /// <summary>All requests so far.</summary>
    public List<WebRequest> Requests { get; } = [];

    public bool IsReachable { get; set; } = true;

    /// <summary>Responses wait for this task.</summary>
    public Task ResponseGate { get; set; } = Task.CompletedTask;

    /// <summary>Receives each request before its server does, and can respond instead.</summary>
    public Func<WebRequest, WebResponse?>? Interceptor { get; set; }

    /// <summary>Sets the response for a path on any server. Anything but a <see cref="WebResponse"/> is sent as JSON.</summary>
    public TestWorld Respond(string path, Func<JObject, object?> handler) => Respond(path, (_, body) => handler(body));

    /// <inheritdoc cref="Respond(string, Func{JObject, object})"/>
    public TestWorld Respond(string path, Func<WebRequest, JObject, object?> handler) => RespondRaw(path, request =>
    {
        var response = handler(request, request.Body.Length == 0 ? [] : JObject.Parse(Encoding.UTF8.GetString(request.Body)));
        return response as WebResponse ?? new WebResponse(200, Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(response)), null);
    });

    public TestWorld RespondRaw(string path, Func<WebRequest, WebResponse> handler)
    {
        _handlers[path] = handler;
        return this;
    }

    /// <summary>Lets players create accounts and sign in.</summary>
    public TestWorld WithAccounts(string securityToken = "token") =>
        Respond("/accounts", body => new { account = new { id = body["id"], securityToken, tenantId = body["tenantId"] } })
        .Respond("/accounts:authenticate", body =>
            (string?)body["securityToken"] == securityToken ? new { accountId = body["accountId"] } : ErrorResponse(401));

    /// <summary>The response to a request that timed out.</summary>
    public static WebResponse TimeoutResponse { get; } = new(0, [], "Request timeout");

    public static WebResponse ErrorResponse(int status, string body = "{}") => new(status, Encoding.UTF8.GetBytes(body), $"HTTP {status}");

    public async Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        lock (Requests)
            Requests.Add(request);
        await ResponseGate;
        if (Interceptor?.Invoke(request) is { } response)
            return response;
        return _handlers.TryGetValue(request.Address.AbsolutePath, out var handler) ? handler(request) : new WebResponse(0, [], "No server responds.");
    }

    /// <summary>Builds a platform as the game does.</summary>
    public IOrvalisPlatform Build(Func<OrvalisPlatformBuilder, OrvalisPlatformBuilder>? configure = null)
    {
        using var _ = Host.Enter();
        var builder = new OrvalisPlatformBuilder(new OrvalisPlatformOptions("brambletaloran"))
            .WithSingular()
            .WithConfiguration(new ConfigurationOptions(DisableFetchOnInit: true));
        return (configure?.Invoke(builder) ?? builder).Build();
    }

    public void Run(Action action)
    {
        using var _ = Host.Enter();
        action();
    }

    /// <summary>Starts an operation without waiting for it to complete.</summary>
    public T Start<T>(Func<T> function)
    {
        using var _ = Host.Enter();
        return function();
    }

    /// <summary>Starts an operation, runs frames until it has completed, and returns its result.</summary>
    public T Await<T>(Func<Task<T>> start)
    {
        Task<T> task;
        using (Host.Enter())
            task = start();
        WaitUntil(() => task.IsCompleted);
        return task.GetAwaiter().GetResult();
    }

    public void WaitUntil(Func<bool> condition)
    {
        if (_network != null)
            _network.Web.AdvanceUntil(Host, condition);
        else
            Poll.Until(condition, () => Host.Advance(0.1));
    }

    public void Dispose()
    {
        Host.Dispose();
        _network?.Dispose();
        if (_ownsFolder)
            Poll.Until(TryDelete, message: "Something is still writing files.");
    }

    private bool TryDelete()
    {
        try
        {
            Directory.Delete(Folder, recursive: true);
            return true;
        }
        catch (IOException)
        {
            return false;
        }
    }
}
