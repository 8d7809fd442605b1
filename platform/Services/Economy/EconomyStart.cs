using Engine.Loop;

namespace Orvalis.Platform.Economy;

/// <summary>Starts the wallet, and what needs it, when the player is signed in; all else at once.</summary>
internal static class EconomyStart
{
    public static void Begin(OrvalisPlatform platform)
    {
        if (platform.Wallet is not { } wallet)
            return;
        if (platform.Account.AuthenticationStatus == Account.AuthenticationStatus.Authenticated)
        {
            Start();
            return;
        }
        platform.Account.OnAuthenticated += Start;
        platform.Account.OnFailedToAuthenticate += error => wallet.Options.Initialized?.Invoke(wallet, new WalletError(WalletErrorType.NotInitialized, error.Message));

        void Start()
        {
            wallet.Initialize().Detach();
        }
    }
}
