using System.Collections;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>What the player must read at home, one notice after the other. Each waits and stays until it is read.</summary>
public sealed class HomeNotices(BasicViewControllerFactory popups)
{
    // What the page opens by itself, such as a new arena, comes first.
    private const float DelayBeforeNotice = 1;

    private readonly List<Notice> _unread = [];

    /// <summary>Tells something as soon as the home page is open with nothing on it, unless the same waits already.</summary>
    /// <param name="onRead">Called when the player has read it; until then the game may end, and tell it again the next time.</param>
    /// <param name="id">Tells apart what sounds the same, such as the id of a battle. One popup then says how often that has happened.</param>
    public void Add(string title, string message, Action? onRead = null, string id = "")
    {
        if (!_unread.Exists(notice => (notice.Title, notice.Message, notice.Id) == (title, message, id)))
            _unread.Add(new Notice(title, message, onRead, id));
    }

    /// <summary>Takes back what is no longer so, unless the player reads it just now.</summary>
    public void Remove(string title) => _unread.RemoveAll(notice => notice.Title == title);

    /// <summary>Shows all notices on the home page: a routine for as long as that is there.</summary>
    /// <param name="canShow">Whether nothing else lies on the page or leads the player.</param>
    internal IEnumerator ShowOn(ViewController page, Func<bool> canShow)
    {
        while (true)
        {
            while (!IsDue())
                yield return null;
            yield return DelayBeforeNotice;
            if (IsDue())
                Show(_unread[0]);
        }

        bool IsDue() => _unread.Count > 0 && canShow();

        void Show(Notice notice)
        {
            var duplicates = _unread.FindAll(other => (other.Title, other.Message) == (notice.Title, notice.Message));
            var popup = popups.CreateGenericPopupViewController();
            popup.Setup(notice.Title, duplicates.Count == 1 ? notice.Message : $"{notice.Message}\nThis has happened {duplicates.Count} times.");
            popup.SetupSingleButton("OK", () =>
            {
                foreach (var duplicate in duplicates)
                {
                    _unread.Remove(duplicate);
                    duplicate.OnRead?.Invoke();
                }
                popup.Close();
            });
            popup.PresentOver(page);
        }
    }

    private sealed record Notice(string Title, string Message, Action? OnRead, string Id);
}
