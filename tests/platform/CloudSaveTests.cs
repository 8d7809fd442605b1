using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Tests;

public sealed class CloudSaveTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Cloud_document_is_loaded_as_it_was_saved_including_time_zones()
    {
        var platform = _world.Build();
        JObject? kept = null;
        _world.RespondRaw("/documents/save", request =>
        {
            if (request.Method == "POST")
                kept = JObject.Parse(System.Text.Encoding.UTF8.GetString(request.Body));
            return new(200, System.Text.Encoding.UTF8.GetBytes(request.Method == "POST"
                ? """{ "documentId": "save", "timestampMilli": 7 }"""
                : $$"""{ "document": { "documentId": "save", "timestampMilli": 7, "data": {{kept!["document"]}} } }"""), null);
        });

        Assert.Equal(7, _world.Await(() => platform.CloudSave.PublishDocument("save", new[] { 1, 2 })).Value!.TimestampInMilliseconds);
        Assert.Equal([1, 2], _world.Await(() => platform.CloudSave.FetchDocument<int[]>("save")).Value!.Data);
        Assert.Equal(platform.Identification.Player.AccountId, (string?)kept!["account_id"]);
        // A document from an older version of the game, in which heroes had no names yet.
        _world.Await(() => platform.CloudSave.PublishDocument("save", new { Level = 3 }));
        Assert.Equal(3, _world.Await(() => platform.CloudSave.FetchDocument<Hero>("save")).Value!.Data.Level);
        // Times keep their time zone, or the lack of one.
        DateTime[] times = [new(2024, 7, 1, 12, 0, 0, DateTimeKind.Local), new(2024, 7, 1)];
        _world.Await(() => platform.CloudSave.PublishDocument("save", times));
        Assert.Equal(
            times.Select(static time => $"{time:o}"),
            _world.Await(() => platform.CloudSave.FetchDocument<DateTime[]>("save")).Value!.Data.Select(static time => $"{time:o}"));
        // The service can respond without a body.
        _world.RespondRaw("/documents/save", static _ => new(204, [], null));
        Assert.True(_world.Await(() => platform.CloudSave.PublishDocument("save", 4)).IsSuccessful);
        var none = _world.Await(() => platform.CloudSave.FetchDocument<Hero>("save"));
        Assert.Equal((true, null), (none.IsSuccessful, none.Value));
        _world.Respond("/documents/none", static _ => TestWorld.ErrorResponse(404));
        var missing = _world.Await(() => platform.CloudSave.FetchDocument<int>("none"));
        Assert.Equal(404, Assert.IsType<ServiceException>(missing.Exception).Code);
    }

    [Fact]
    public void Player_profile_survives_a_restart_even_if_publishing_fails()
    {
        var profiles = _world.Build().PlayerProfileManager;
        var id = OrvalisPlatform.Shared(_world.Host)!.Identification.Player.AccountId;
        JToken? sent = null;
        _world.Respond("/public-documents/orvalis-platform-player-profile", body =>
        {
            sent = body["document"];
            return TestWorld.ErrorResponse(400);
        });

        var profile = new PlayerProfile { Name = "Anna", Metadata = new Dictionary<string, string> { ["hat"] = "red" } };
        Assert.False(_world.Await(() => profiles.PublishPlayerProfile(profile)).IsSuccessful);
        Assert.Equal(id, profiles.PlayerProfile!.AccountID);
        Assert.Equal("Anna", (string?)sent!["Name"]);
        Assert.Contains("\"pictureURL\"", _world.Host.Preferences.Get(Path.Combine(_world.Folder, "Production-Data-playerProfile")));
        _world.Host.Preferences.Save();

        using var next = new TestWorld(_world.Folder);
        profiles = next.Build().PlayerProfileManager;
        Assert.Equal("red", profiles.PlayerProfile!.Metadata!["hat"]);

        const string route = "/get-public-documents/orvalis-platform-player-profile";
        next.Respond(route, static _ => new { documents = (object?)null });
        Assert.Equal("Player Profile not found", next.Await(profiles.FetchPlayerProfile).Exception!.Message);
        Assert.Equal("Anna", profiles.PlayerProfile.Name);
        next.Respond(route, body => new { documents = new[] { new { accountId = body["public_account_ids"]![0], data = new { Name = "Berta" } } } });
        Assert.Equal("Berta", next.Await(profiles.FetchPlayerProfile).Value.Name);
    }

    private sealed record Hero(int Level, string Name);
}
