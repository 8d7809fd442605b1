using Taloran.Backend.Accounts;
using Taloran.Backend.Matchmaking;

namespace Taloran.Backend.Metagame;

/// <summary>A request while it is being answered.</summary>
public sealed class RequestContext(AccountRepository accounts, Transaction transaction, IPlayerConnection connection)
{
    private Account? _account;

    public Transaction Transaction => transaction;

    public IPlayerConnection Connection => connection;

    /// <summary>The id of the player who asks; refuses those who did not sign in.</summary>
    public string PlayerId => connection.Account ?? throw ApiException.Unauthorized("not signed in");

    public Account Account
    {
        get
        {
            if (_account == null)
            {
                _account = accounts.Open(transaction, PlayerId);
                _account.UnsupportedCards = connection.ContentDifferences.Missing;
            }
            return _account;
        }
    }
}
