using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

/// <summary>Toasts: tells the player short messages one after another, and none twice at a time.</summary>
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

    /// <summary>Whether a new message takes the place of the one that is shown.</summary>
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

    public void ShowErrorMessage(string text, float time, Action? endCallback = null) => ShowMessage(new Message(Type.Error, text, time, EndCallback: endCallback));

    /// <summary>Shows a message when its turn has come.</summary>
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

    /// <summary>Makes way for the next message.</summary>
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
        // Without its callback, as it was interrupted.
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

    /// <param name="Text">What is told; without it nothing is seen for the message's time.</param>
    /// <param name="Time">Seconds until it fades.</param>
    /// <param name="Offset">How much further it moves than others.</param>
    public sealed record Message(Type Type, string? Text, float Time, Vector3 Offset = default, Action? ShowCallback = null, Action? EndCallback = null)
    {
        public bool HasText => !string.IsNullOrEmpty(Text);

        /// <summary>Whether another message says the same and may take this one's place.</summary>
        public bool Overridable(Message other) => HasText && Text == other.Text;
    }

    /// <summary>Where messages of a type are shown.</summary>
    /// <param name="Group">What appears and fades: the text with its ground.</param>
    public sealed record Label(Type Type, Text Text, CanvasGroup Group);
}
