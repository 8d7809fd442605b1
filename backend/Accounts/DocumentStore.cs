using System.Security.Cryptography;
using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Backend.Accounts;

/// <summary>Content-addressed store of the economy documents: clients download them by the hash of their text.</summary>
public sealed class DocumentStore
{
    private readonly Dictionary<string, (string Hash, byte[] Text)> _byName;

    private DocumentStore(Dictionary<string, (string Hash, byte[] Text)> byName) => _byName = byName;

    public static DocumentStore Load(GameData game) => new(ConfigCollection.DocumentNames.ToDictionary(static name => name, name =>
    {
        var text = Encoding.UTF8.GetBytes(EconomyDocuments.Read(name, game).ToString(Formatting.None));
        return (Convert.ToHexStringLower(SHA256.HashData(text)), text);
    }));

    public JObject Read(string name) =>
        Encoding.UTF8.GetString(_byName[name].Text).ToJson() ?? throw new FormatException($"The document {name} is not a JSON object.");

    /// <summary>Returns the hash of a document, or null if there is no document with that name.</summary>
    public string? FindHash(string name) => _byName.TryGetValue(name, out var document) ? document.Hash : null;

    /// <summary>Returns the document with the given hash, or null.</summary>
    public byte[]? FindText(string hash) => _byName.Values.FirstOrDefault(document => document.Hash == hash).Text;
}
