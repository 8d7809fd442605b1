/*
 * Builds a working client around a player state that a test chooses, with scripted responses in
 * place of real servers. The private constructor does the wiring: it loads the economy documents
 * into the configs, fills the caches from an AuthenticateResponse and connects last, so that the
 * connection finds nothing left to load. The factory methods differ in the state they pass in, and
 * CreateRich also fills the store afterwards. The properties expose the same objects that
 * ClientFactory receives, so a test can change a cache or a response while the client is running.
 */
using Newtonsoft.Json.Linq;
using Qel;
using Quenda;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Protos;
using Card = Taloran.Shared.Protos.Card;
using Chest = Taloran.Shared.Protos.Chest;
using ChestHelper = Taloran.Shared.Protos.ChestHelper;

namespace Taloran.Client.Tests;

/// <summary>A player with a known state, and fake servers for the tests to control.</summary>
public sealed class TestAccount
{
    /// <summary>
    /// The documents are read on the first access to Value and then shared by all accounts in the
    /// process. A change to one of these JObjects would therefore show up in accounts that later
    /// tests create.
    /// </summary>
    private static readonly Lazy<Dictionary<string, JObject>> Documents = new(static () => ConfigCollection.DocumentNames.ToDictionary(
        static name => name, static name => EconomyDocuments.Read(name, GameData.Of(TestGame.Library))));

    /// <summary>
    /// Configs, Servers and Restarts have initialisers, which run before this body, so they can be
    /// used here at once. The other properties are assigned in the order of their dependencies: the
    /// caches take the player and the configs, the queue takes the client and the connection, and
    /// the client factory takes nearly everything.
    /// </summary>
    private TestAccount(AuthenticateResponse state)
    {
        Configs.Update(static name => Documents.Value[name]);
        Player = new Metagame.Model.Player();
        // The id comes from the same state that fills the player cache below, so the saved
        // identity and the cached player agree.
        Player.Save("secret", state.Player.Id);
        Caches = new CacheCollection(Player, Configs);
        // The address is a completed task, so the client gets it without waiting for a lookup.
        Client = new MetagameClient(static () => Task.FromResult<ServerAddress?>(new ServerAddress("localhost", 1, 2)), Servers);
        Connection = new AccountConnection(Client);
        Queue = new MetagameClientQueue(Client, Connection);
        // The handler must be attached before Connect is called at the end. Otherwise the
        // SigningIn phase could pass unnoticed, and nothing would call CompleteLoad.
        Connection.PhaseChanged += phase =>
        {
            // There is nothing to load because the caches are filled below.
            if (phase == ConnectionPhase.SigningIn)
                Connection.CompleteLoad();
        };
        var profiles = new ProfileFactory(new CardFactory(GameData.Of(TestGame.Library).CardDataset));
        // Restarts.Add serves as the callback for restarts, so a request only adds its reason to
        // the list, where a test can check it.
        Clients = new ClientFactory(Client, Connection, Queue, Configs, Caches, profiles, Restarts.Add);
        // The caches must be complete before Connect, because the handler above reports the load
        // as finished as soon as signing in begins.
        Caches.PlayerCache.UpdateCache(state.Player, state.Stats);
        Caches.CollectionCache.UpdateCache(state.Collection, state.Deck);
        Caches.ChestCache.UpdateCache(state.ChestHelpers, state.Chests);
        Caches.PiggyBankCache.UpdateCache(state.PiggyBank);
        // Requests for offers need a response because other requests may wait behind them in the queue.
        Servers.Responses["metagame.offerHandler.getBundles"] = static _ => new QuendaError("KAR-503", "There are no new offers.");
        Connection.Connect();
    }

    public ConfigCollection Configs { get; } = new();

    public Metagame.Model.Player Player { get; }

    public CacheCollection Caches { get; }

    public ScriptedServers Servers { get; } = new();

    public MetagameClient Client { get; }

    public AccountConnection Connection { get; }

    public MetagameClientQueue Queue { get; }

    public ClientFactory Clients { get; }

    /// <summary>The reasons for all restarts that were requested.</summary>
    public List<string> Restarts { get; } = [];

    /// <summary>The account of a new player, with the first chest.</summary>
    public static AuthenticateResponse NewState => new()
    {
        Player = new() { Id = "5b0b0a3c-6d5c-4f07-9a52-0b7c3d2f1e10", Name = "Player", Locale = "nl", Soft = 100, Hard = 50, CreatedAt = Now },
        Stats = new PlayerStats(),
        Collection = { CreateCards(1, "swordsman", "archer", "spearman", "catapult", "watchtower") },
        Deck = { CreateDeck("swordsman", "archer", "spearman", "catapult", "watchtower") },
        Chests = { new Chest { Category = "match", Type = "tutorial", Arena = 1, Id = 1 } },
        ChestHelpers = { CreateTimer("free", 0), CreateTimer("victory", 0), CreateTimer("match", 0) },
        PiggyBank = new PiggyBank { Level = 1, ExpiresAt = long.MinValue },
    };

    /// <summary>The account of a player who has played for weeks and has some of everything.</summary>
    public static AuthenticateResponse RichState => new()
    {
        Player = new() { Id = "7d5f4d0e-93a7-4a55-8d4f-2f3a1c9be021", Name = "Rowan", Locale = "nl", Score = 1234, Soft = 12345, Hard = 678, Experience = 400, CreatedAt = Now - 2000000 },
        Stats = new PlayerStats { MaxScore = 1301, Victories = 87, GamesPlayed = 150 },
        Collection =
        {
            CreateCards(4, "swordsman", "archer", "spearman", "catapult", "watchtower", "miningcamp"),
            CreateCards(2, "outrider", "shieldbearer", "ballista", "sapper"),
        },
        Deck = { CreateDeck("swordsman", "archer", "spearman", "catapult", "watchtower", "outrider") },
        Chests =
        {
            new Chest { Category = "match", Type = "gold", Arena = 4, Id = 1, UnlocksAt = Now - 60 },
            new Chest { Category = "match", Type = "silver", Arena = 4, Id = 2, UnlocksAt = Now + 5000 },
            new Chest { Category = "match", Type = "great", Arena = 4, Id = 3 },
            new Chest { Category = "free", Type = "free", Arena = 4, Id = 1 },
            new Chest { Category = "victory", Type = "victory", Arena = 4, Id = 1 },
        },
        ChestHelpers = { CreateTimer("free", Now + 9000), CreateTimer("victory", 0, 2), CreateTimer("match", 0) },
        PiggyBank = new PiggyBank { Level = 2, Points = 50, ExpiresAt = long.MinValue },
    };

    /// <summary>The message with which the servers send the player into a battle against a bot.</summary>
    public static OfflineMatchPush OfflineMatch => new OfflineMatchPush
    {
        Profile = CreateProfile("Rowan"),
        Opponent = CreateProfile("Maelis"),
        Reward = new Reward { ScoreWon = 31, ScoreLost = -20, Soft = 17, Chest = new() { Category = "match", Type = "silver", Arena = 2 } },
    };

    /// <summary>
    /// Each access to NewState or RichState builds a new message, so a test can alter one before
    /// passing it here without affecting other tests.
    /// </summary>
    public static TestAccount Create(AuthenticateResponse state) => new(state);

    public static TestAccount CreateNew() => new(NewState);

    public static TestAccount CreateRich()
    {
        var account = new TestAccount(RichState);
        // The offers go straight into the cache because the scripted reply to getBundles is an
        // error and brings none.
        account.Caches.StoreCache.UpdateCache(
        [
            new OfferBundle
            {
                // The number matches the arena of the chests in RichState. ArenaTests replaces the
                // store's content with a bundle under this same label while the arena screen is
                // open.
                Label = "arena.4",
                Expiration = Now + 42000,
                Offers =
                {
                    new Offer
                    {
                        Id = "arena_pack",
                        Name = "Arena Pack",
                        Stock = 1,
                        Items =
                        {
                            new Item { Selector = "currency", Quantity = 80, Currency = new() { Type = "hard" } },
                            new Item { Selector = "card", Quantity = 10, Card = new() { Id = "outrider" } },
                            new Item { Selector = "chest", Quantity = 1, Chest = new() { Type = "great" } },
                            new Item { Selector = "currency", Quantity = 2000, Currency = new() { Type = "soft" } },
                        },
                        Payment = new Payment { Selector = "iap", Value = 3, Iap = new() { ProductId = "arena_pack" } },
                    },
                },
            },
            new OfferBundle
            {
                Label = "daily.cards",
                Expiration = Now + 40000,
                Offers = { CreateCardOffer("archer", 10), CreateCardOffer("outrider", 100), CreateCardOffer("sapper", 1000) },
            },
            new OfferBundle
            {
                Label = "daily.deal",
                Expiration = Now + 40000,
                Offers =
                {
                    new Offer
                    {
                        Id = "deal",
                        Name = "Coins for gems",
                        Stock = 1,
                        Items = { new Item { Selector = "currency", Quantity = 2000, Currency = new() { Type = "soft" } } },
                        Payment = new Payment { Selector = "direct", Value = 2, Direct = new() { Currency = "hard", Quantity = 60 } },
                    },
                },
            },
        ]);
        return account;
    }

    /// <summary>
    /// The clock is read on each access, and the states set their times relative to it. In
    /// RichState the gold chest has Now - 60, which has passed, the silver one has Now + 5000,
    /// which is still ahead, and the great one has no time, which leaves the field at 0.
    /// </summary>
    private static long Now => AppDateTime.UtcNow.ToEpoch();

    /// <summary>
    /// The two players in OfflineMatch differ only in name. The repeated field has an Add that
    /// accepts a sequence, so the nested initialiser takes all three cards from one Select.
    /// </summary>
    private static Profile CreateProfile(string name) => new()
    {
        Name = name,
        Locale = "nl",
        Score = 1200,
        Level = 3,
        Deck = { new[] { "swordsman", "archer", "spearman" }.Select(static key => new Profile.Types.Card { Id = key, Level = 3 }) },
    };

    /// <summary>
    /// Copies and IsNew follow from the position in the list: the first card has 0 copies, the
    /// second 7, and the fourth has 21 and is the only new one. The index restarts with each call,
    /// so RichState has two new cards, catapult and sapper.
    /// </summary>
    private static IEnumerable<Card> CreateCards(int level, params string[] cards) =>
        cards.Select((id, i) => new Card { Id = id, Copies = 7 * i, Level = level, IsNew = i == 3 });

    /// <summary>
    /// Slots are numbered from 1 although the index starts at 0, so the first card is in slot 1 and
    /// the fifth in slot 5.
    /// </summary>
    private static IEnumerable<Slot> CreateDeck(params string[] cards) => cards.Select(static (id, i) => new Slot { Id = i + 1, CardId = id });

    /// <summary>
    /// A time of 0 is the epoch itself and so has long passed, unlike the Now + 9000 of the free
    /// helper in RichState.
    /// </summary>
    private static ChestHelper CreateTimer(string category, long time, int keys = 0) => new() { Category = category, ReceiveAt = time, KeyCount = keys };

    /// <summary>
    /// The card's key is also the offer's id, so a card should appear only once in a bundle if the
    /// ids are to stay distinct.
    /// </summary>
    private static Offer CreateCardOffer(string card, int price) => new()
    {
        Id = card,
        Name = card,
        Stock = 20,
        Items = { new Item { Selector = "card", Quantity = 1, Card = new() { Id = card } } },
        Payment = new Payment { Selector = "direct", Direct = new() { Currency = "soft", Quantity = price, Inflation = true } },
    };
}
