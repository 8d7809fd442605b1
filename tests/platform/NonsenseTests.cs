using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.Economy;

namespace Orvalis.Platform.Tests;

/// <summary>Fuzzing: servers that leave out, empty or mix up each part of an answer in turn.</summary>
public sealed class NonsenseTests : IDisposable, ICallIapToAcquireCurrencyHook, IConversionConfirmationHook
{
    private const string Player = "00000000-0000-4000-8000-000000000001";
    private const string Clans = "/games/brambletaloran:production";

    private static readonly string?[] Nonsense = [null, "null", "{}", "[]", "[null]", "{\"a\":null}", "\"x\"", "\"\"", "-1", "1e30", "true"];

    private readonly TestWorld _world = new TestWorld().WithAccounts();
    private readonly List<string> _faults = [];

    public void Dispose() => _world.Dispose();

    Task<string?> ICallIapToAcquireCurrencyHook.CallIapToAcquireCurrencyHook(IReadOnlyDictionary<string, long> missingCurrencies) => Task.FromResult<string?>("wood");

    Task<bool> IConversionConfirmationHook.ConversionConfirmationHook(IReadOnlyList<ConversionPair> currenciesToBeConverted) => Task.FromResult(true);

    [Fact]
    public void Whatever_servers_answer_ends_in_a_result()
    {
        var answers = new Dictionary<string, string>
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
        foreach (var (path, answer) in answers)
            Answer(path, answer);
        var platform = Open();
        var core = (OrvalisPlatform)platform;
        var (store, wallet, clans) = (platform.Store!, platform.Wallet!, platform.Clans!);

        Try("/v1/store-content", async () =>
        {
            await new Store(core, new StoreOptions()).Initialize();
            await store.RequestStoreContent();
            await store.Buy(new PurchaseParams("wood"));
        });
        Try("/v1/products/buy", () => store.Buy(new PurchaseParams("wood")));
        Try("/v1/orders/pending", async () =>
        {
            await store.RequestPendingOrders();
            store.GetPendingOrders();
            await store.ClaimPendingOrders();
        });
        Try("/v1/orders/iap/claim", store.ClaimPendingOrders);
        Try("/v1/wallet/init", () => new Wallet(core, new WalletOptions()).Initialize());
        Try("/v1/wallet/conversions", async () =>
        {
            await wallet.GetConversionRates(useCacheIfAvailable: false);
            wallet.GetConversionCosts("coin", 500);
            await wallet.ConvertFunds("gem", "coin", 100, "", WalletUpdatePolicy.CacheOnly);
        });
        Try("/v1/wallet", async () =>
        {
            await wallet.GetWalletBalance(useCacheIfAvailable: false);
            await wallet.DeductFunds(new TransactionParams("", new Dictionary<string, long> { ["gem"] = 1 }), WalletUpdatePolicy.CacheOnly);
            wallet.GetConversionCosts("coin", 500);
        });
        Try(Clans, Join);
        Try($"{Clans}/players/{Player}", Join);
        Try($"{Clans}/players/{Player}", () => Hear<IReadOnlyList<ClanMembership>>((success, failure) => clans.GetPlayerMemberships(Player, success, failure)));
        Try($"{Clans}/players/{Player}", () => Hear<IReadOnlyList<ClanMembershipRequest>>((success, failure) => clans.GetPlayerMembershipRequests(Player, success, failure)));
        Try($"{Clans}/players/{Player}", () => Hear<bool>((success, failure) => clans.LeaveClan("c", () => success(true), failure)));
        Try($"{Clans}/clans/c", () => Hear<Clan>((success, failure) => clans.GetClanById("c", success, failure)));
        Try($"{Clans}/clans/c", () => Hear<IReadOnlyList<ClanMembershipRequest>>((success, failure) => clans.GetClanMembershipRequests("c", success, failure)));
        Try($"{Clans}/clans/search", () => Hear<IReadOnlyList<ClanSummary>>((success, failure) => clans.SearchClans(new ClanQuery("oak"), success, failure)));
        Try("/clans/games/brambletaloran:production/recommend", () => Hear<IReadOnlyList<ClanSummary>>((success, failure) => clans.GetClanRecommendation(new ClanRecommendationFilter(), success, failure)));
        Try($"/accounts/{Player}/providers", () => Hear<bool>((success, failure) => platform.Account.LoadAssociatedProviders(_ => success(true), _ => success(false))));
        Try("/get-public-documents/orvalis-platform-player-profile", () => platform.PlayerProfileManager.FetchPublicPlayerProfiles(["a"]));
        Try("/documents/deck", () => platform.CloudSave.FetchDocument<string[]>("deck"));
        Try("/l/global/top/1", async () => await (await platform.Leaderboards!.Fetch("global")).FetchTopEntities(1));
        Try("/l/global/members", async () => await (await platform.Leaderboards!.Fetch<Dictionary<string, string>>("global")).FetchEntity("a"));
        Try("/api/v1/segments/evaluate", () => platform.Audiences!.Fetch(new Dictionary<string, object?>()));
        Try("/api/v1/relationships", () => platform.Friends!.ListAllRelationships());
        Try("/api/v1/invites/token", () => platform.Friends!.GenerateInviteLink(copyToClipboard: false));
        Try("/deeplink", () => platform.DeepLink!.GenerateLink("sale", "half"));
        Try("/v1/configurations", () => platform.Configuration!.FetchScopes(["inbox"], ConfigSource.Remote, new GetScopesArguments(TimeoutInSeconds: 1_000_000)));
        Assert.True(_faults.Count == 0, string.Join('\n', _faults));

        void Try(string path, Func<Task> ask)
        {
            foreach (var (what, nonsense) in Spoil(answers[path]))
            {
                Answer(path, nonsense);
                End($"{path} with {what}", _world.Begin(ask));
            }
            Answer(path, answers[path]);
        }

        Task Join() => Hear<bool>((success, failure) => new ClansCenter(core, new ClansOptions((_, _) => success(true))));
    }

    /// <summary>The mutations of an answer: each of its parts in turn missing or in the place of another kind.</summary>
    internal static IEnumerable<(string What, string Answer)> Spoil(string answer)
    {
        var parts = JToken.Parse(answer).SelectTokens("$..*").Select(static part => part.Path).Prepend("").ToList();
        foreach (var (path, nonsense) in from path in parts from nonsense in Nonsense select (path, nonsense))
        {
            var spoilt = JToken.Parse(answer);
            var part = spoilt.SelectToken(path)!;
            if (path.Length == 0)
                spoilt = JToken.Parse(nonsense ?? "{}");
            else if (nonsense != null)
                part.Replace(JToken.Parse(nonsense));
            else
                (part.Parent as JProperty ?? part).Remove();
            yield return ($"{nonsense ?? "nothing"} at {path}", spoilt.ToString(Formatting.None));
        }
    }

    private static Task<bool> Hear<T>(Action<Action<T>, Action<ClanError>> ask)
    {
        var heard = new TaskCompletionSource<bool>();
        ask(_ => heard.SetResult(true), _ => heard.SetResult(false));
        return heard.Task;
    }

    private void Answer(string path, string text) => _world.AnswerRaw(path, _ => new(200, Encoding.UTF8.GetBytes(text), null));

    private void End(string what, Task task)
    {
        for (var frames = 0; frames < 20 && !task.IsCompleted; frames++)
            _world.Host.Advance(0.1);
        if (!task.IsCompletedSuccessfully)
            _faults.Add($"{what}: {task.Exception?.InnerException?.GetType().Name ?? "no end"}");
    }

    private IOrvalisPlatform Open()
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
        _world.Until(() => platform.Wallet!.IsInitialized && platform.Store!.IsInitialized);
        return platform;
    }
}
