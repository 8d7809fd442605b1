using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

/// <summary>Shows short messages (toasts) one after another. A message that is already waiting is not added again.</summary>
public sealed class FeedbackMessageView : Element
{
    private const float MoveTime = 0.5f;
    private const float FadeTime = 0.5f;

    [Authored]
    private Label[] _labels = [];

    [Authored(Optional = true)]
    private Vector3 _basePosition;

    [Authored(Optional = true)]
    private Vector3 _offset;

    /// <summary>Whether a new message immediately replaces the current one.</summary>
    [Authored(Optional = true)]
    private bool _overridable;

    private readonly Queue<Message> _queue = new();
    private Message? _current;
    private Routine? _ending;

    public enum Type
    {
        Common = 0,
        Error = 1,
    }

    public void ShowMessage(string text, float time, Action? endCallback = null) => ShowMessage(new Message(Type.Common, text, time, EndCallback: endCallback));

    public void ShowErrorMessage(string text, float time, Action? endCallback = null) =>
        ShowMessage(new Message(Type.Error, text, time, EndCallback: endCallback));

    /// <summary>Shows a message after those that are already waiting, or immediately if it may replace the current one.</summary>
    public void ShowMessage(Message message)
    {
        if (_overridable || _current?.Overridable(message) == true)
            Show(message);
        else if (_queue.All(waiting => waiting.Text != message.Text))
        {
            _queue.Enqueue(message);
            ShowNext();
        }
    }

    /// <summary>Continues with the next message.</summary>
    public void Clear()
    {
        _current = null;
        ShowNext();
    }

    private void ShowNext()
    {
        if (_current == null && _queue.TryDequeue(out var next))
            Show(next);
    }

    private void Show(Message message)
    {
        // Ends the previous message without calling its callback.
        _ending?.Stop();
        _current = message;
        var label = message.HasText ? Array.Find(_labels, label => label.Type == message.Type) : null;
        if (label != null)
        {
            Host.Tweens.Stop(label.Group);
            Host.Tweens.Stop(label.Group.Object);
            label.Group.Alpha = 1;
            label.Group.Object.LocalPosition = _basePosition;
            label.Text.Content = message.Text!;
            label.Group.Object.ActiveSelf = true;
            label.Group.Object.TweenLocalPosition(_basePosition + _offset + message.Offset, MoveTime).With(Ease.BackOut);
        }
        _ending = StartRoutine(FadeOut(message, label));
        message.ShowCallback?.Invoke();
    }

    private IEnumerator FadeOut(Message message, Label? label)
    {
        yield return message.Time;
        label?.Group.TweenAlpha(0, FadeTime);
        message.EndCallback?.Invoke();
        Clear();
    }

    /// <param name="Text">The text. If it is null or empty, nothing is visible for the duration of the message.</param>
    /// <param name="Time">Seconds until the message starts to fade.</param>
    /// <param name="Offset">How much further the message moves than others.</param>
    public sealed record Message(Type Type, string? Text, float Time, Vector3 Offset = default, Action? ShowCallback = null, Action? EndCallback = null)
    {
        public bool HasText => !string.IsNullOrEmpty(Text);

        /// <summary>Whether another message has the same text and can therefore replace this one.</summary>
        public bool Overridable(Message other) => HasText && Text == other.Text;
    }

    /// <summary>The label for messages of one type.</summary>
    /// <param name="Group">The text and its background, which appear and fade together.</param>
    public sealed record Label(Type Type, Text Text, CanvasGroup Group);
}
