using System.Collections;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>What the player must read at home, one notice after the other. Each waits and stays until it is read.</summary>
public sealed class HomeNotices(BasicViewControllerFactory popups)
{
    // What the page opens by itself, such as a new arena, comes first.
    private const float Pause = 1;

    private readonly List<(string Title, string Message)> _unread = [];

    /// <summary>Tells something as soon as the home page is open with nothing on it, unless the same waits already.</summary>
    public void Tell(string title, string message)
    {
        if (!_unread.Contains((title, message)))
            _unread.Add((title, message));
    }

    /// <summary>Shows all notices on the home page: a routine for as long as that is there.</summary>
    /// <param name="isFree">Whether nothing else lies on the page or leads the player.</param>
    internal IEnumerator ShowOn(ViewController page, Func<bool> isFree)
    {
        while (true)
        {
            while (!IsDue())
                yield return null;
            yield return Pause;
            if (IsDue())
                Show(_unread[0]);
        }

        bool IsDue() => _unread.Count > 0 && isFree();

        void Show((string Title, string Message) notice)
        {
            var popup = popups.CreateGenericPopupViewController();
            popup.Setup(notice.Title, notice.Message);
            popup.SetupSingleButton("OK", () => popup.Close());
            popup.CloseCallback += () => _unread.Remove(notice);
            popup.PresentOver(page);
        }
    }
}
