using System.Text.Json;
using System.Text.Json.Serialization;
using Taloran.Backend.Accounts;

namespace Taloran.Backend.Web;

/// <summary>Cloud saves: documents that clients store on the platform, either privately or for everyone to read.</summary>
internal static class CloudDocuments
{
    /// <summary>The maximum size of a request with a private document, in bytes.</summary>
    public const int MaxSize = 128 * 1024;

    /// <summary>The maximum number of players whose public documents a single request can read.</summary>
    public const int MaxAccountsPerRequest = 100;

    // The maximum length of a public document. Low, because a response can contain many of them.
    private const int MaxPublicLength = 4000;
    private const int MaxDocuments = 50;

    // How deeply a document can be nested. The JSON parser's limit is 64 levels, and the response around the document needs three.
    private const int MaxDepth = 61;

    public static object Fetch(Transaction transaction, string id, (string Tenant, string Id) sender)
    {
        var found = transaction.Read<DocumentRecord>(RecordKeys.Document(sender.Tenant, sender.Id, id)) ?? throw ApiException.NotFound("no such document");
        return new { document = new { documentId = id, timestampMilli = found.Time, data = new ValidatedJson(found.Text) } };
    }

    public static object Save(
        Transaction transaction, string id, NewDocument body, (string Tenant, string Id) sender, Func<string, string, string, string> getKey)
    {
        var (tenant, player) = sender;
        CheckWritable(body.Document);
        var key = getKey(tenant, player, id);
        if (key == RecordKeys.PublicDocument(tenant, player, id) && body.Document.GetRawText().Length > MaxPublicLength)
            throw ApiException.Invalid($"public documents can have at most {MaxPublicLength} characters");
        if (transaction.Read<DocumentRecord>(key) == null)
        {
            var keys = transaction.GetOrCreate<KeysRecord>(RecordKeys.Documents(tenant, player)).Keys;
            if (keys.Count >= MaxDocuments)
                throw ApiException.Conflict("too many documents");
            keys.Add(key);
        }
        var record = transaction.GetOrCreate<DocumentRecord>(key);
        (record.Text, record.Time) = (body.Document.GetRawText(), DateTimeOffset.UtcNow.ToUnixTimeMilliseconds());
        return new { documentId = id, timestampMilli = record.Time };
    }

    public static object FetchPublic(Transaction transaction, string id, PublicDocumentsRequest body, (string Tenant, string Id) sender)
    {
        if (body.Accounts.Count > MaxAccountsPerRequest || body.Accounts.Contains(null!))
            throw ApiException.Invalid($"at most {MaxAccountsPerRequest} accounts per request, each with an id");
        var found = from account in body.Accounts.Distinct()
                    let document = transaction.Read<DocumentRecord>(RecordKeys.PublicDocument(sender.Tenant, account, id))
                    where document != null
                    select new { accountId = account, data = new ValidatedJson(document.Text) };
        return new { documents = found.ToArray() };
    }

    // Documents are sent back exactly as saved, so this rejects JSON that some clients could not read.
    private static void CheckWritable(JsonElement document)
    {
        try
        {
            using var writer = new Utf8JsonWriter(Stream.Null, new JsonWriterOptions { MaxDepth = MaxDepth });
            document.WriteTo(writer);
        }
        catch (InvalidOperationException)
        {
            throw ApiException.Invalid($"a document must have valid characters and at most {MaxDepth} levels");
        }
    }

    internal sealed record NewDocument(JsonElement Document);

    internal sealed record PublicDocumentsRequest([property: JsonPropertyName("public_account_ids")] IReadOnlyList<string> Accounts);

    /// <summary>JSON that was validated when it was saved, and is sent unchanged.</summary>
    [JsonConverter(typeof(ValidatedJsonConverter))]
    private readonly record struct ValidatedJson(string Text);

    private sealed class ValidatedJsonConverter : JsonConverter<ValidatedJson>
    {
        public override ValidatedJson Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => throw new NotSupportedException();

        public override void Write(Utf8JsonWriter writer, ValidatedJson value, JsonSerializerOptions options) =>
            writer.WriteRawValue(value.Text, skipInputValidation: true);
    }
}
