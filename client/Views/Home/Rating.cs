using Engine;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Asks players to rate the game after certain numbers of victories.</summary>
public static class Rating
{
    private const string AskedForRatingKey = "askedForRating";
    private const string DeclinedRequestsKey = "declinedRequests";

    // The total number of victories before each request. Players who have declined all requests are not asked again.
    private static readonly int[] VictoriesBeforeRequests = [2, 7, 30];

    private static bool AskedForRating => EnvPlayerPrefs.GetBool(AskedForRatingKey);

    private static int DeclinedRequests => Math.Max(0, EnvPlayerPrefs.GetInt(DeclinedRequestsKey));

    private static HostState Current => EngineHost.Current!.Service<HostState>();

    public static void Initialize(PlayerCache playerCache, BasicViewControllerFactory basicFactory) =>
        (Current.PlayerCache, Current.BasicFactory) = (playerCache, basicFactory);

    /// <summary>Whether it is time to ask the player to rate the game.</summary>
    public static bool ShouldRequest() =>
        Configurations.Base.AndroidRatingLink is { Length: > 0 }
        && !AskedForRating
        && DeclinedRequests < VictoriesBeforeRequests.Length
        && Current.PlayerCache?.Victories >= VictoriesBeforeRequests[DeclinedRequests];

    /// <summary>Shows a popup that asks the player to rate the game, if it is time for that.</summary>
    public static void CheckRatingRequest(ViewController viewController)
    {
        if (!ShouldRequest())
            return;
        Analytics.ShowedRatingRequest();
        CreateViewController().PresentOver(viewController);
    }

    /// <summary>Deletes the player's answers so that the requests start over.</summary>
    public static void Reset()
    {
        EnvPlayerPrefs.DeleteKey(AskedForRatingKey);
        EnvPlayerPrefs.DeleteKey(DeclinedRequestsKey);
        EnvPlayerPrefs.Save();
    }

    private static GenericPopupViewController CreateViewController()
    {
        var popup = Current.BasicFactory!.CreateGenericPopupViewController();
        var answer = false;
        popup.Setup("Congratulations!", "Love Bramble Taloran?\nPlease rate us!");
        popup.SetupCloseable();
        popup.SetupTwoButtons("Yes", Agree, "No", () => popup.Close());
        popup.AfterCloseCallback += () => OnAnswered(answer);
        return popup;

        void Agree()
        {
            answer = true;
            popup.Close();
        }
    }

    private static void OnAnswered(bool yes)
    {
        if (yes)
        {
            Save(AskedForRatingKey, 1);
            Analytics.AskedForRating();
            EngineHost.Current!.OpenPage(Configurations.Base.AndroidRatingLink);
        }
        else
        {
            Save(DeclinedRequestsKey, DeclinedRequests + 1);
        }
        Analytics.AnsweredRatingRequest(yes);
    }

    private static void Save(string key, int value)
    {
        EnvPlayerPrefs.SetInt(key, value);
        EnvPlayerPrefs.Save();
    }

    private sealed class HostState
    {
        public PlayerCache? PlayerCache { get; set; }

        public BasicViewControllerFactory? BasicFactory { get; set; }
    }
}
