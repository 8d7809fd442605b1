using System.Collections;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Notices that the player must read, shown one after another on the home page.</summary>
public sealed class HomeNotices(BasicViewControllerFactory popups)
{
    // Seconds before a notice appears. Popups that the page opens automatically, such as the one for a new arena, come first.
    private const float DelayBeforeNotice = 1;

    private readonly List<Notice> _unread = [];

    /// <summary>Adds a notice unless the same one is already waiting. It appears when the home page is open and nothing covers it.</summary>
    /// <param name="onRead">Called when the player has read the notice. Unread notices are lost when the game exits.</param>
    /// <param name="id">
    /// Distinguishes notices with the same title and message, for example the id of a battle. One popup shows all of them and says how
    /// many there are.
    /// </param>
    public void Add(string title, string message, Action? onRead = null, string id = "")
    {
        if (!_unread.Exists(notice => (notice.Title, notice.Message, notice.Id) == (title, message, id)))
            _unread.Add(new Notice(title, message, onRead, id));
    }

    /// <summary>Removes the unread notices with the given title. If one is already open, it stays open.</summary>
    public void Remove(string title) => _unread.RemoveAll(notice => notice.Title == title);

    /// <summary>Shows all notices on the home page. Run this as a routine of that page.</summary>
    /// <param name="canShow">Whether notices can appear now: nothing covers the page, and the tutorial is complete.</param>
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
