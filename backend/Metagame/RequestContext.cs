using Taloran.Backend.Accounts;
using Taloran.Backend.Matchmaking;

namespace Taloran.Backend.Metagame;

/// <summary>The sender, account and transaction of a request.</summary>
public sealed class RequestContext(AccountRepository accounts, Transaction transaction, IPlayerConnection connection)
{
    private Account? _account;

    public Transaction Transaction => transaction;

    public IPlayerConnection Connection => connection;

    /// <summary>The player who sent the request. Throws if the client has not signed in.</summary>
    public string PlayerId => connection.Account ?? throw ApiException.Unauthorized("not signed in");

    public Account Account
    {
        get
        {
            if (_account == null)
            {
                _account = accounts.Open(transaction, PlayerId);
                _account.UnsupportedCards = connection.ContentDifferences.UnsupportedCards;
            }
            return _account;
        }
    }
}
