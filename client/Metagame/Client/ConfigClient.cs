using Engine;
using Engine.Loop;
using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Client;

/// <summary>Downloads the servers' configuration documents, but only those whose hashes have changed.</summary>
public sealed class ConfigClient(MetagameClient client)
{
    private const string LogTag = "ConfigClient";
    // The timeout in seconds. If it were shorter, players with a slow connection might not be able to sign in.
    private const int RequestTimeout = 10;

    private readonly ConfigFiles _files = new();

    /// <summary>Updates the configurations to the servers' current documents.</summary>
    public void GetMetagameConfigs(ConfigCollection configs, Action success, Action failure) => client.Request(
        Routes.GetHashes,
        new MetagameHashesRequest { Files = { ConfigCollection.DocumentNames } },
        RequestTimeout,
        reply => Load(reply.Hashes, configs, success, failure).Detach(),
        (_, _) => failure());

    private async Task Load(IReadOnlyList<string> hashes, ConfigCollection configs, Action success, Action failure)
    {
        try
        {
            if (hashes.Count < ConfigCollection.DocumentNames.Count)
                throw new InvalidDataException("The servers do not have all documents.");
            var documents = await Task.WhenAll(ConfigCollection.DocumentNames.Zip(hashes, Load));
            var byName = ConfigCollection.DocumentNames.Zip(documents).ToDictionary(static pair => pair.First, static pair => pair.Second);
            // The files on the disk keep the unknown content for a newer version of the game.
            UnknownContentFilter.Apply(byName);
            configs.Update(name => byName[name]);
        }
        catch (Exception error)
        {
            Logger.LogError(LogTag, "The servers' configuration documents cannot be used.", error);
            failure();
            return;
        }
        success();
    }

    private async Task<JObject> Load(string name, string hash)
    {
        if (_files.Find(name, hash) is { } cached)
            return cached;
        Logger.LogInfo(LogTag, $"Fetching [{name}] with hash {hash}");
        var response = await SecureNetworking.Get(Environments.Env.ConfigUrl, hash);
        if (response is not { IsSuccess: true } || Parse(response.DataAsText) is not { } document)
            throw new InvalidDataException($"Failed to get config [{name}] with hash {hash}: {response?.StatusCode ?? 0}.");
        _files.Store(name, hash, document);
        return document;
    }

    private static JObject? Parse(string text)
    {
        try
        {
            return text.ToJson();
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>A disk cache with two files for each document: one for its text and one for its hash.</summary>
    private sealed class ConfigFiles
    {
        private readonly string _folder = EngineHost.Current!.DataFolder;
        private readonly Dictionary<string, (string Hash, JObject Document)> _cache = [];

        /// <summary>Returns the document if it is cached in exactly this version, otherwise null.</summary>
        public JObject? Find(string name, string hash)
        {
            // Reads the hash first. If another window stores a newer document in between, the old hash only causes another download.
            if (!_cache.ContainsKey(name) && Read(HashFile(name)) is { } storedHash && Read(DataFile(name)) is { } text && Parse(text) is { } document)
                _cache[name] = (storedHash, document);
            return _cache.TryGetValue(name, out var cached) && cached.Hash == hash ? cached.Document : null;
        }

        public void Store(string name, string hash, JObject document)
        {
            _cache[name] = (hash, document);
            try
            {
                // Deletes the hash first and writes it last. Otherwise, a crash could leave a hash with the wrong document.
                File.Delete(HashFile(name));
                File.WriteAllText(DataFile(name), document.ToString(Formatting.None));
                File.WriteAllText(HashFile(name), hash);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                Logger.LogWarn(LogTag, $"The document [{name}] cannot be cached and will be downloaded again.", error);
            }
        }

        private static string? Read(string path)
        {
            try
            {
                return File.ReadAllText(path);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // The file does not exist, or another window is writing to it.
                return null;
            }
        }

        private string HashFile(string name) => Path.Combine(_folder, name + "-hash");

        private string DataFile(string name) => Path.Combine(_folder, name + "-data");
    }
}
