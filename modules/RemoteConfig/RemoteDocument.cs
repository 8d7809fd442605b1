using System.Collections.Specialized;
using Engine;
using Engine.Loop;
using Engine.Services;
using Newtonsoft.Json.Linq;

namespace Qel.Modules;

/// <summary>Sends a GET request.</summary>
/// <param name="callback">Gets whether it succeeded, and the text of the answer.</param>
public delegate void HTTPClientGet(string url, string path, string? login, string? password, Action<bool, string> callback, NameValueCollection queryParameters);

/// <summary>A JSON document of settings from a server, cached for starts without a network.</summary>
/// <param name="cacheKey">The name under which the machine remembers the document.</param>
/// <param name="describe">Tells the server for whom the document is.</param>
public sealed class RemoteDocument(EngineHost host, string cacheKey, Func<NameValueCollection> describe)
{
    private const string Path = "/config";

    private static readonly TimeSpan RefreshInterval = TimeSpan.FromSeconds(660);

    private readonly Dictionary<string, object> _values = [];
    private readonly List<NameValueCollection> _customParameters = [];
    private bool _downloading;
    private bool _downloadAgain;
    private long _downloadTime;

    public event Action? DownloadStarted;

    public event Action? DownloadFinished;

    /// <summary>Raised when the document could not be had, for the reason in <see cref="Failure"/>.</summary>
    public event Action? DownloadFailed;

    /// <summary>Raised at the end of each download, also one that <see cref="ForceUpdate"/> has made void, with whether it succeeded and what the server said.</summary>
    public event Action<(bool IsSuccess, string Text)>? Answered;

    public event Action? Changed;

    /// <summary>Raised when a download has brought nothing new.</summary>
    public event Action? ConfigUnchanged;

    /// <summary>Raised when the document has no readable value of a kind, with the reason.</summary>
    public event Action<Exception>? Misread;

    /// <summary>The server that has the document, unless it is the one of the host's settings.</summary>
    public string? Url { get; init; }

    /// <summary>Fetches the document.</summary>
    public HTTPClientGet ClientGet { get; set; } = static (url, path, login, password, callback, queryParameters) =>
        Get(url, path, login, password, callback, queryParameters).Detach();

    /// <summary>What the server said at the last failure, if anything.</summary>
    public string Failure { get; private set; } = "";

    public string Text
    {
        get => host.Preferences.Get(cacheKey);
        private set
        {
            host.Preferences.Set(cacheKey, value);
            host.Preferences.Save();
            _values.Clear();
        }
    }

    /// <summary>A part of the document as an object that stays the same until the document changes.</summary>
    /// <param name="missing">Given back when there is no such part, or none that can be read.</param>
    public T Get<T>(string rootElement, T? missing = null) where T : class, new()
    {
        if (_values.TryGetValue(rootElement, out var cached) && cached is T value)
            return value;
        missing ??= new T();
        if (Text.Length == 0)
            return missing;
        var read = Read<T>(rootElement) ?? missing;
        _values[rootElement] = read;
        return read;
    }

    public void AddCustomParameters(NameValueCollection? parameters)
    {
        if (parameters is { Count: > 0 } && !_customParameters.Contains(parameters))
            _customParameters.Add(parameters);
    }

    public NameValueCollection GetQueryParameters()
    {
        var all = describe();
        foreach (var parameters in _customParameters)
            all.Add(parameters);
        return all;
    }

    /// <summary>Fetches the document, unless that is going on already.</summary>
    public void Download()
    {
        if (!_downloading)
            Fetch().Detach();
    }

    /// <summary>Fetches the document if the last try was some time ago.</summary>
    public void Refresh()
    {
        if (host.Settings.Clock.GetElapsedTime(_downloadTime) > RefreshInterval)
            Download();
    }

    /// <summary>Forgets the document and fetches it anew.</summary>
    public void ForceUpdate()
    {
        _downloadAgain = _downloading;
        Text = "";
        Download();
    }

    /// <summary>Puts another document in the place of this one, which is announced if it differs.</summary>
    public void UpdateLocalConfig(string? newConfig)
    {
        newConfig ??= "";
        if (newConfig == Text)
        {
            ConfigUnchanged.Raise();
            return;
        }
        Text = newConfig;
        Changed.Raise();
    }

    private async Task Fetch()
    {
        var settings = host.Service<ModuleSettings>();
        (bool IsSuccess, string Text) response;
        _downloading = true;
        try
        {
            do
            {
                _downloadAgain = false;
                _downloadTime = host.Settings.Clock.GetTimestamp();
                DownloadStarted.Raise();
                var completion = new TaskCompletionSource<(bool, string)>();
                ClientGet(Url ?? settings.RemoteConfigUrl, Path, settings.RemoteConfigUser, settings.RemoteConfigPassword, (isSuccess, text) => completion.TrySetResult((isSuccess, text)), GetQueryParameters());
                response = await completion.Task;
                // Before anybody hears what came of it, and may begin another download.
                Answered.Raise(response);
            }
            while (_downloadAgain);
        }
        finally
        {
            _downloading = false;
        }

        if (response.IsSuccess)
        {
            UpdateLocalConfig(response.Text);
            DownloadFinished.Raise();
        }
        else
        {
            Failure = response.Text;
            DownloadFailed.Raise();
        }
    }

    private static async Task Get(string url, string path, string? login, string? password, Action<bool, string> callback, NameValueCollection queryParameters)
    {
        var response = await SecureNetworking.Get(url, path, login, password, queryParameters);
        callback(response is { IsSuccess: true }, response?.DataAsText ?? "");
    }

    private T? Read<T>(string rootElement) where T : class
    {
        try
        {
            return TolerantReader.Read<JObject>(Text)?[rootElement] is { } part ? TolerantReader.Read<T>(part) : null;
        }
        catch (Exception error)
        {
            Misread.Raise(error);
            return null;
        }
    }
}
