using System.Collections.Specialized;
using Engine;
using Engine.Loop;
using Engine.Services;
using Newtonsoft.Json.Linq;

namespace Qel.Modules;

/// <summary>Sends a GET request.</summary>
/// <param name="callback">Receives whether the request succeeded, and the text of the response.</param>
public delegate void HTTPClientGet(
    string url, string path, string? login, string? password, Action<bool, string> callback, NameValueCollection queryParameters);

/// <summary>A JSON document with settings from a server. It is cached so that it is available without a network.</summary>
/// <param name="cacheKey">The key under which the document is stored on the device.</param>
/// <param name="describe">Returns parameters that tell the server who the document is for.</param>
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

    public event Action? DownloadFailed;

    /// <summary>Raised at the end of each download, even if a <see cref="ForceUpdate"/> has made the response outdated.</summary>
    public event Action<(bool IsSuccess, string Text)>? Answered;

    public event Action? Changed;

    /// <summary>Raised instead of <see cref="Changed"/> if a new document is the same as the current one.</summary>
    public event Action? ConfigUnchanged;

    /// <summary>Raised with the error when a part of the document cannot be read.</summary>
    public event Action<Exception>? Misread;

    /// <summary>The address of the document's server. By default, <see cref="ModuleSettings.RemoteConfigUrl"/>.</summary>
    public string? Url { get; init; }

    /// <summary>Sends the requests for the document.</summary>
    public HTTPClientGet ClientGet { get; set; } = static (url, path, login, password, callback, queryParameters) =>
        Get(url, path, login, password, callback, queryParameters).Detach();

    /// <summary>The text of the response to the last failed download, or an empty string.</summary>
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

    /// <summary>Returns a part of the document as an object, which is cached until the document changes.</summary>
    /// <param name="missing">Returned if there is no such part, or if it cannot be read.</param>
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

    /// <summary>Downloads the document unless a download is already running.</summary>
    public void Download()
    {
        if (!_downloading)
            Fetch().Detach();
    }

    /// <summary>Downloads the document if more than the <see cref="RefreshInterval"/> has passed since the last attempt.</summary>
    public void Refresh()
    {
        if (host.Settings.Clock.GetElapsedTime(_downloadTime) > RefreshInterval)
            Download();
    }

    /// <summary>Deletes the cached document and downloads it again.</summary>
    public void ForceUpdate()
    {
        _downloadAgain = _downloading;
        Text = "";
        Download();
    }

    /// <summary>Replaces the document. Raises <see cref="Changed"/> if the new one is different.</summary>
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
                ClientGet(
                    Url ?? settings.RemoteConfigUrl,
                    Path,
                    settings.RemoteConfigUser,
                    settings.RemoteConfigPassword,
                    (isSuccess, text) => completion.TrySetResult((isSuccess, text)),
                    GetQueryParameters());
                response = await completion.Task;
                // Raised before the events about the result because their handlers may start another download.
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
