using Engine;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Asks players who have won now and then whether they like the game.</summary>
public static class Rating
{
    private const string AskedForRatingKey = "askedForRating";
    private const string DeclinedRequestsKey = "declinedRequests";

    // Backoff: players who say no are asked again after so many victories, and then no more.
    private static readonly int[] VictoriesBeforeRequests = [2, 7, 30];

    private static bool AskedForRating => EnvPlayerPrefs.GetBool(AskedForRatingKey);

    private static int DeclinedRequests => Math.Max(0, EnvPlayerPrefs.GetInt(DeclinedRequestsKey));

    private static Asker Own => EngineHost.Current!.Service<Asker>();

    public static void Initialize(PlayerCache playerCache, BasicViewControllerFactory basicFactory) => (Own.PlayerCache, Own.BasicFactory) = (playerCache, basicFactory);

    /// <summary>Whether it is time to ask.</summary>
    public static bool ShouldRequest() =>
        Configurations.Base.AndroidRatingLink is { Length: > 0 }
        && !AskedForRating
        && DeclinedRequests < VictoriesBeforeRequests.Length
        && Own.PlayerCache?.Victories >= VictoriesBeforeRequests[DeclinedRequests];

    /// <summary>Asks over a screen if it is time to.</summary>
    public static void CheckRatingRequest(ViewController viewController)
    {
        if (!ShouldRequest())
            return;
        Analytics.ShowedRatingRequest();
        CreateViewController().PresentOver(viewController);
    }

    /// <summary>Forgets all answers, so that the player is asked from the beginning.</summary>
    public static void Reset()
    {
        EnvPlayerPrefs.DeleteKey(AskedForRatingKey);
        EnvPlayerPrefs.DeleteKey(DeclinedRequestsKey);
        EnvPlayerPrefs.Save();
    }

    private static GenericPopupViewController CreateViewController()
    {
        var popup = Own.BasicFactory!.CreateGenericPopupViewController();
        var answer = false;
        popup.Setup("Congratulations!", "Love Bramble Taloran?\nPlease rate us!");
        popup.SetupCloseable();
        popup.SetupTwoButtons("Yes", Agree, "No", () => popup.Close());
        popup.AfterCloseCallback += () => Answer(answer);
        return popup;

        void Agree()
        {
            answer = true;
            popup.Close();
        }
    }

    private static void Answer(bool yes)
    {
        if (yes)
        {
            Remember(AskedForRatingKey, 1);
            Analytics.AskedForRating();
            EngineHost.Current!.OpenPage(Configurations.Base.AndroidRatingLink);
        }
        else
        {
            Remember(DeclinedRequestsKey, DeclinedRequests + 1);
        }
        Analytics.AnsweredRatingRequest(yes);
    }

    private static void Remember(string key, int value)
    {
        EnvPlayerPrefs.SetInt(key, value);
        EnvPlayerPrefs.Save();
    }

    private sealed class Asker
    {
        public PlayerCache? PlayerCache { get; set; }

        public BasicViewControllerFactory? BasicFactory { get; set; }
    }
}
