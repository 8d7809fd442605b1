using Taloran.Backend.Accounts;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Backend.Metagame;

/// <summary>Requests about players: signing in, linked logins, names, profiles and leaderboards.</summary>
internal sealed class PlayerRoutes(
    AccountRepository accounts, DocumentStore documents, GameData game, Standings standings, LeaderboardBots bots, LoginVerifier loginVerifier)
{
    private const int MaxDocuments = 100;

    public void AddTo(RouteTable routes)
    {
        routes.AddWithContext(Routes.GetHashes, (_, request) => request.Files.Count <= MaxDocuments
            ? new MetagameHashesResponse
            {
                Hashes = { request.Files.Select(name => documents.FindHash(name) ?? throw ApiException.NotFound("no such document")) },
            }
            : throw ApiException.Invalid("too many documents"));
        routes.AddWithContext(Routes.CreatePlayer, (context, request) =>
        {
            RequireSignedOut(context);
            var differences = ContentDifferences.Compare(request.Content, game);
            var (account, token) = accounts.Create(context.Transaction, ReadLocale(request.Locale), differences.UnsupportedCards);
            return SignIn(context, account, token, differences);
        });
        routes.AddWithContext(Routes.Authenticate, (context, request) =>
        {
            var differences = ContentDifferences.Compare(request.Content, game);
            var account = accounts.FindByToken(context.Transaction, request.AccessToken);
            if (account == null)
            {
                // Clients keep their token even if the server does not know it. Creates an account for the token so that players
                // can continue if the database was lost.
                RequireSignedOut(context);
                account = accounts.Create(context.Transaction, ReadLocale(request.Locale), request.AccessToken, differences.UnsupportedCards);
            }
            else if (account.Player.Locale == Leaderboards.UnknownCountry)
            {
                // Updates the country because the client may not have known it when the account was created.
                account.Player.Locale = ReadLocale(request.Locale);
            }
            return SignIn(context, account, request.AccessToken, differences);
        });
        routes.AddWithContext(Routes.LinkAccount, LinkAccount);
        routes.AddWithContext(Routes.RecoverAccount, RecoverAccount);
        routes.Add(Routes.UpdateName, (account, request) =>
        {
            if (!PlayerName.IsValid(request.Name))
                throw ApiException.Invalid("names must have 3 to 15 readable characters");
            account.Player.Name = request.Name;
        });
        routes.AddWithContext(Routes.GetPlayerProfile, GetProfile);
        routes.AddWithContext(Routes.GetTopScores, (context, request) => request.Leaderboard == Leaderboards.Global || IsLocale(request.Leaderboard)
            ? standings.GetTop(request.Leaderboard, request.PageSize, AccountRepository.ReadPlayer(context.Transaction, context.PlayerId))
            : throw ApiException.NotFound("no such leaderboard"));
    }

    private static string ReadLocale(string text) => IsLocale(text) ? text : Leaderboards.UnknownCountry;

    private static bool IsLocale(string text) => text.Length == 2 && text.All(char.IsAsciiLetter);

    // Each connection can create at most one player.
    private static void RequireSignedOut(RequestContext context)
    {
        if (context.Connection.Account != null)
            throw ApiException.Conflict("already signed in");
    }

    private AuthenticateResponse SignIn(RequestContext context, Account account, string token, ContentDifferences differences)
    {
        context.Transaction.OnAccepted(() => (context.Connection.Account, context.Connection.ContentDifferences) = (account.Player.Id, differences));
        var state = new AuthenticateResponse { AccessToken = token, Battles = game.Checksum };
        state.MergeFrom(account.State);
        return state;
    }

    private SimpleResponse LinkAccount(RequestContext context, AccountRequest request)
    {
        loginVerifier.Verify(request.Provider, request.ProviderId, request.Token);
        var owner = context.Transaction.GetOrCreate<OwnerRecord>(RecordKeys.Login(request.Provider, request.ProviderId));
        var id = context.Account.Player.Id;
        if (owner.Account.Length > 0 && owner.Account != id)
            throw ApiException.Conflict("the login belongs to another player");
        owner.Account = id;
        return new SimpleResponse();
    }

    private RecoverAccountResponse RecoverAccount(RequestContext context, AccountRequest request)
    {
        loginVerifier.Verify(request.Provider, request.ProviderId, request.Token);
        var owner = context.Transaction.Read<OwnerRecord>(RecordKeys.Login(request.Provider, request.ProviderId))
            ?? throw ApiException.NotFound("no player has this login");
        var player = accounts.Open(context.Transaction, owner.Account).Player;
        return new RecoverAccountResponse
        {
            AccessToken = accounts.AddToken(context.Transaction, player.Id),
            Name = player.Name,
            Experience = player.Experience,
            Id = player.Id,
        };
    }

    private GetPlayerProfileResponse GetProfile(RequestContext context, GetPlayerProfileRequest request)
    {
        if (!Uuid.TryParse(request.Id, out var id))
            throw ApiException.Invalid("not a player's id");
        if (bots.Find(id) is { } bot)
        {
            var victories = bot.Score / 20;
            return new GetPlayerProfileResponse
            {
                Profile = bot,
                Stats = new PlayerStats { MaxScore = bot.Score + 20, Victories = victories, GamesPlayed = victories * 3 / 2 },
            };
        }
        var player = accounts.Open(context.Transaction, id.ToString());
        return new GetPlayerProfileResponse { Profile = player.Profile, Stats = player.Stats };
    }
}
