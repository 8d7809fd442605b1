using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.Economy;

namespace Orvalis.Platform.Tests;

/// <summary>Fuzzing: removes or replaces the parts of each server response, one at a time.</summary>
public sealed class InvalidResponseTests : IDisposable, ICallIapToAcquireCurrencyHook, IConversionConfirmationHook
{
    private const string Player = "00000000-0000-4000-8000-000000000001";
    private const string Clans = "/games/brambletaloran:production";

    private static readonly string?[] InvalidValues = [null, "null", "{}", "[]", "[null]", "{\"a\":null}", "\"x\"", "\"\"", "-1", "1e30", "true"];

    private readonly TestWorld _world = new TestWorld().WithAccounts();
    private readonly List<string> _errors = [];

    public void Dispose() => _world.Dispose();

    Task<string?> ICallIapToAcquireCurrencyHook.CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies) =>
        Task.FromResult<string?>("wood");

    Task<bool> IConversionConfirmationHook.ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted) => Task.FromResult(true);

    [Fact]
    public void Invalid_server_responses_never_cause_exceptions()
    {
        var responses = new Dictionary<string, string>
        {
            ["/v1/store-content"] = """
                {"storeContent":{
                    "productSkus":[{"sku":"gems_1","referencePrice":0.99,"fallbackPrice":"$0.99","nonConsumable":false}],
                    "sections":[{"id":"main","metadata":{"order":1}}],
                    "products":[
                        {"id":"wood","type":"goods","price":{"sku":"","currencies":{"coin":500}},"content":{"currencies":{"gem":1},"items":[{"itemInfoId":"axe","customFields":{"damage":7}}]},"metadata":{"badge":"new"},
                         "isSupplyLimited":true,"initialSupply":3,"supply":99999,"isTimeLimited":true,"availabilityStartTime":"2026-01-01T00:00:00Z","availabilityEndTime":"2027-01-01T00:00:00Z","sectionIds":["main"]}],
                    "subscriptionSkus":[{"sku":"vip","transactionId":"t"}],
                    "refundConversion":{"currency":"gem","realMoneyValue":0.01}}}
                """,
            ["/v1/products/buy"] = """{"content":{"currencies":{"gem":1},"items":[{"itemInfoId":"axe","customFields":{"damage":7}}]}}""",
            ["/v1/purchase-intentions"] = "{}",
            ["/v1/orders/pending"] = """
                {"orders":[
                    {"id":"o1","accountId":"a","productId":"gems","claimed":false,"content":{"currencies":{"gem":1},"items":[]},"createdAt":"2026-01-01T00:00:00Z","iapOrder":{"transactionId":"t","sku":"gems_1","price":1,"refundValue":{"gem":1},"refunded":false}},
                    {"id":"o2","productId":"wood","metagameOrder":{"price":{"coin":5}}}]}
                """,
            ["/v1/orders/iap/claim"] = """{"content":{"currencies":{"gem":1},"items":[]}}""",
            ["/v1/wallet/init"] = """
                {"walletConfigJson":"{\"conversionRates\":[{\"from\":\"gem\",\"to\":\"coin\",\"ratio\":100}]}",
                 "walletBalance":{"currencies":{"gem":{"type":"gem","amount":10,"metadata":{"m":{"propertyMap":{"a":"b"}}}},"coin":{"type":"coin","amount":0,"metadata":{}}}}}
                """,
            ["/v1/wallet/conversions"] = """{"conversionRates":[{"from":"gem","to":"coin","ratio":100}]}""",
            ["/v1/wallet"] = """{"walletBalance":{"currencies":{"gem":{"type":"gem","amount":10},"coin":{"type":"coin","amount":1000}}}}""",
            ["/v1/wallet/convert"] = """{"walletBalance":{"currencies":{"gem":{"type":"gem","amount":10},"coin":{"type":"coin","amount":500}}}}""",
            [Clans] = """{"success":true,"maxMembers":30,"membershipLevels":{"Member":1}}""",
            [$"{Clans}/players/{Player}"] = """
                {"success":true,"publicID":"p","name":"Anna","clans":{"owned":[{"publicID":"c","name":"Oaks"}],"approved":[{"publicID":"d","name":"Elms"}]},
                 "memberships":[{"approved":true,"denied":false,"banned":false,"clan":{"publicID":"c","name":"Oaks","metadata":{"a":"b"}},"level":"Member","message":"hi"},{"approved":false,"clan":{"publicID":"d","name":"Elms"},"level":"Member"}]}
                """,
            [$"{Clans}/clans/c"] = """
                {"success":true,"publicID":"c","name":"Oaks","metadata":{"a":"b"},"membershipCount":2,"allowApplication":true,"autoJoin":true,"owner":{"publicID":"p","name":"Anna"},"region":"EU","description":"old",
                 "roster":[{"level":"Member","message":"hi","player":{"publicID":"q","name":"Ben","approver":{"publicID":"p","name":"Anna"}}}],
                 "memberships":{"pendingApplications":[{"publicID":"m","message":"hi","level":"Member","player":{"publicID":"r","name":"Cleo"}}]}}
                """,
            [$"{Clans}/clans/c/leave"] = """{"success":true}""",
            [$"{Clans}/clans/c/memberships/delete"] = """{"success":true}""",
            [$"{Clans}/clans/search"] = """{"success":true,"clans":[{"publicID":"c","name":"Oaks","membershipCount":2,"metadata":{"a":"b"}}]}""",
            ["/clans/games/brambletaloran:production/recommend"] = """{"clans":[{"publicID":"c","name":"Oaks","region":{"Valid":true,"String":"EU"},"description":{"Valid":true,"String":"old"}}]}""",
            [$"/accounts/{Player}/providers"] = """{"providers":[{"providerName":"facebook","providerUserId":"u"}]}""",
            ["/get-public-documents/orvalis-platform-player-profile"] = """{"documents":[{"accountId":"a","data":{"name":"Anna","metadata":{"a":"b"}}}]}""",
            ["/documents/deck"] = """{"document":{"documentId":"deck","timestampMilli":1,"data":["axe"]}}""",
            ["/l/global/top/1"] = """{"success":true,"members":[{"publicID":"a","score":1,"rank":1}]}""",
            ["/l/global/members"] = """{"success":true,"members":[{"publicID":"a","score":1,"rank":1}]}""",
            ["/api/v1/segments/evaluate"] = """{"segments":[{"id":1,"is_default":true}]}""",
            ["/api/v1/relationships"] = """{"friends":[{"accountId":"a","since":"2026-01-01T00:00:00Z"}],"incomingInvites":[{"accountId":"b"}],"outgoingInvites":[{"accountId":"c"}],"nextCursor":"n"}""",
            ["/api/v1/invites/token"] = """{"token":"t"}""",
            ["/deeplink"] = """{"deep_link":{"action_id":"sale","short_id":"1","creator_account_id":"a","domain":"d","short_link":"https://taloran.example/1","payload":"{}","expiration_timestamp":1}}""",
            ["/v1/configurations"] = """{"configurations":{"inbox":{"a":1}}}""",
        };
        foreach (var (path, response) in responses)
            Respond(path, response);
        var platform = BuildPlatform();
        var core = (OrvalisPlatform)platform;
        var (store, wallet, clans) = (platform.Store!, platform.Wallet!, platform.Clans!);

        TryCorrupted("/v1/store-content", async () =>
        {
            await new Store(core, new StoreOptions()).Initialize();
            await store.RequestStoreContent();
            await store.Buy(new PurchaseParams("wood"));
        });
        TryCorrupted("/v1/products/buy", () => store.Buy(new PurchaseParams("wood")));
        TryCorrupted("/v1/orders/pending", async () =>
        {
            await store.RequestPendingOrders();
            store.GetPendingOrders();
            await store.ClaimPendingOrders();
        });
        TryCorrupted("/v1/orders/iap/claim", store.ClaimPendingOrders);
        TryCorrupted("/v1/wallet/init", () => new Wallet(core, new WalletOptions()).Initialize());
        TryCorrupted("/v1/wallet/conversions", async () =>
        {
            await wallet.GetConversionRates(useCacheIfAvailable: false);
            wallet.GetConversionCosts("coin", 500);
            await wallet.ConvertFunds("gem", "coin", 100, "", WalletUpdatePolicy.CacheOnly);
        });
        TryCorrupted("/v1/wallet", async () =>
        {
            await wallet.GetWalletBalance(useCacheIfAvailable: false);
            await wallet.DeductFunds(new TransactionParams("", new Dictionary<string, long> { ["gem"] = 1 }), WalletUpdatePolicy.CacheOnly);
            wallet.GetConversionCosts("coin", 500);
        });
        TryCorrupted(Clans, InitializeClans);
        TryCorrupted($"{Clans}/players/{Player}", InitializeClans);
        TryCorrupted(
            $"{Clans}/players/{Player}",
            () => AwaitResult<IReadOnlyList<ClanMembership>>((success, failure) => clans.GetPlayerMemberships(Player, success, failure)));
        TryCorrupted(
            $"{Clans}/players/{Player}",
            () => AwaitResult<IReadOnlyList<ClanMembershipRequest>>((success, failure) => clans.GetPlayerMembershipRequests(Player, success, failure)));
        TryCorrupted($"{Clans}/players/{Player}", () => AwaitResult<bool>((success, failure) => clans.LeaveClan("c", () => success(true), failure)));
        TryCorrupted($"{Clans}/clans/c", () => AwaitResult<Clan>((success, failure) => clans.GetClanById("c", success, failure)));
        TryCorrupted(
            $"{Clans}/clans/c",
            () => AwaitResult<IReadOnlyList<ClanMembershipRequest>>((success, failure) => clans.GetClanMembershipRequests("c", success, failure)));
        TryCorrupted(
            $"{Clans}/clans/search",
            () => AwaitResult<IReadOnlyList<ClanSummary>>((success, failure) => clans.SearchClans(new ClanQuery("oak"), success, failure)));
        TryCorrupted(
            "/clans/games/brambletaloran:production/recommend",
            () => AwaitResult<IReadOnlyList<ClanSummary>>((success, failure) => clans.GetClanRecommendation(new ClanRecommendationFilter(), success, failure)));
        TryCorrupted(
            $"/accounts/{Player}/providers",
            () => AwaitResult<bool>((success, failure) => platform.Account.LoadAssociatedProviders(_ => success(true), _ => success(false))));
        TryCorrupted("/get-public-documents/orvalis-platform-player-profile", () => platform.PlayerProfileManager.FetchPublicPlayerProfiles(["a"]));
        TryCorrupted("/documents/deck", () => platform.CloudSave.FetchDocument<string[]>("deck"));
        TryCorrupted("/l/global/top/1", async () => await (await platform.Leaderboards!.Fetch("global")).FetchTopEntities(1));
        TryCorrupted("/l/global/members", async () => await (await platform.Leaderboards!.Fetch<Dictionary<string, string>>("global")).FetchEntity("a"));
        TryCorrupted("/api/v1/segments/evaluate", () => platform.Audiences!.Fetch(new Dictionary<string, object?>()));
        TryCorrupted("/api/v1/relationships", () => platform.Friends!.ListAllRelationships());
        TryCorrupted("/api/v1/invites/token", () => platform.Friends!.GenerateInviteLink(copyToClipboard: false));
        TryCorrupted("/deeplink", () => platform.DeepLink!.GenerateLink("sale", "half"));
        TryCorrupted(
            "/v1/configurations",
            () => platform.Configuration!.FetchScopes(["inbox"], ConfigSource.Remote, new GetScopesArguments(TimeoutInSeconds: 1_000_000)));
        Assert.True(_errors.Count == 0, string.Join('\n', _errors));

        void TryCorrupted(string path, Func<Task> send)
        {
            foreach (var (mutation, value) in Corrupt(responses[path]))
            {
                Respond(path, value);
                CheckCompletes($"{path} with {mutation}", _world.Start(send));
            }
            Respond(path, responses[path]);
        }

        Task InitializeClans() => AwaitResult<bool>((success, failure) => new ClansCenter(core, new ClansOptions((_, _) => success(true))));
    }

    /// <summary>Returns the mutations of a response: each of its parts in turn is missing or replaced with an invalid value.</summary>
    internal static IEnumerable<(string Mutation, string Text)> Corrupt(string response)
    {
        var parts = JToken.Parse(response).SelectTokens("$..*").Select(static part => part.Path).Prepend("").ToList();
        foreach (var (path, value) in from path in parts from value in InvalidValues select (path, value))
        {
            var corrupted = JToken.Parse(response);
            var part = corrupted.SelectToken(path)!;
            if (path.Length == 0)
                corrupted = JToken.Parse(value ?? "{}");
            else if (value != null)
                part.Replace(JToken.Parse(value));
            else
                (part.Parent as JProperty ?? part).Remove();
            yield return ($"{value ?? "nothing"} at {path}", corrupted.ToString(Formatting.None));
        }
    }

    private static Task<bool> AwaitResult<T>(Action<Action<T>, Action<ClanError>> send)
    {
        var completion = new TaskCompletionSource<bool>();
        send(_ => completion.SetResult(true), _ => completion.SetResult(false));
        return completion.Task;
    }

    private void Respond(string path, string text) => _world.RespondRaw(path, _ => new(200, Encoding.UTF8.GetBytes(text), null));

    private void CheckCompletes(string mutation, Task task)
    {
        for (var frames = 0; frames < 20 && !task.IsCompleted; frames++)
            _world.Host.Advance(0.1);
        if (!task.IsCompletedSuccessfully)
            _errors.Add($"{mutation}: {task.Exception?.InnerException?.GetType().Name ?? "no end"}");
    }

    private IOrvalisPlatform BuildPlatform()
    {
        var platform = _world.Build(builder => builder
            .WithPlayer(Player)
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = new TestAnalytics() })
            .WithAudience(new AudienceOptions()).WithLiveOps(new LiveOpsOptions(7, "key"))
            .WithClans(new ClansOptions())
            .WithStore(new StoreOptions { CallIapToAcquireCurrencyHook = this, ConversionConfirmationHook = this })
            .WithWallet(new WalletOptions { ConversionSource = "gem" })
            .WithDeepLink(new DeepLinkConfig(["taloran.example"]))
            .WithFriends(new FriendsOptions())
            .WithLeaderboards());
        _world.WaitUntil(() => platform.Wallet!.IsInitialized && platform.Store!.IsInitialized);
        return platform;
    }
}
