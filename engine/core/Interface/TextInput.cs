using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A field of one line that takes what is typed after a click on it.</summary>
public sealed class TextInput : Element, IClickHandler, ITyping
{
    private const float BlinkTime = 0.5f;

    private static readonly Color CaretColor = Color.Parse("#3F8FE8");

    private SceneObject? _caret;
    private string _content = "";
    private int _position;
    private float _sinceTyped;

    /// <summary>The text on which the content is shown, on an object below this one.</summary>
    public Text Display { get; set; } = null!;

    /// <summary>How many characters the field takes.</summary>
    public int Limit { get; set; } = ushort.MaxValue;

    public bool Interactable { get; set; } = true;

    public string Content
    {
        get => _content;
        set
        {
            var former = _content;
            SetQuietly(value);
            if (_content != former)
                Changed?.Invoke(_content);
        }
    }

    public event Action<string>? Changed;

    /// <summary>Raised by the enter key.</summary>
    public event Action<string>? Submitted;

    /// <summary>Shows another text without raising <see cref="Changed"/>.</summary>
    public void SetQuietly(string value)
    {
        if (value.Length > Limit)
            value = value[..Limit];
        _position = Math.Min(_position, value.Length);
        _sinceTyped = 0;
        if (value == _content)
            return;
        _content = value;
        Show();
    }

    public void OnClicked(PointerEvent click)
    {
        if (!Interactable)
            return;
        Host.Interface.SetFocus(this);
        var letters = Display.Set(Display.Rectangle.Size);
        var start = LineStart;
        _position = 0;
        while (_position < _content.Length && start + Middle(_position) < click.Position.X)
            _position++;
        _sinceTyped = 0;

        float Middle(int index) => (letters.X(index) + letters.X(index + 1)) / 2 * Display.Object.Scale.X;
    }

    public void OnTyped(string text)
    {
        // What the typeface cannot show could not be corrected either.
        text = string.Concat(text.Where(c => Fonts.Of(Display.Weight).Glyph(c) != 0));
        var room = Limit - _content.Length;
        if (text.Length > room)
            text = text[..Math.Max(room, 0)];
        var position = _position + text.Length;
        Content = _content.Insert(_position, text);
        // Whoever listens may have shortened it.
        _position = Math.Min(position, _content.Length);
    }

    public void OnKey(EditKey key)
    {
        _sinceTyped = 0;
        switch (key)
        {
            case EditKey.Left:
                _position = Math.Max(_position - 1, 0);
                break;
            case EditKey.Right:
                _position = Math.Min(_position + 1, _content.Length);
                break;
            case EditKey.Home:
                _position = 0;
                break;
            case EditKey.End:
                _position = _content.Length;
                break;
            case EditKey.Backspace when _position > 0:
                _position--;
                Content = _content.Remove(_position, 1);
                break;
            case EditKey.Delete when _position < _content.Length:
                Content = _content.Remove(_position, 1);
                break;
            case EditKey.Enter:
                Submitted?.Invoke(_content);
                break;
            case EditKey.Escape:
                Host.Interface.SetFocus(null);
                break;
        }
    }

    public void OnFocusLost()
    {
        if (_caret.Exists())
            _caret.ActiveSelf = false;
    }

    protected internal override void OnCreated()
    {
        // What players type is never markup.
        Display.Rich = false;
        Show();
    }

    protected internal override void OnDisabled()
    {
        if (Host.Interface.Focus == this)
            Host.Interface.SetFocus(null);
    }

    protected internal override void OnFrame()
    {
        if (Host.Interface.Focus != this)
            return;
        _sinceTyped += Host.FrameTime;
        if (!_caret.Exists())
        {
            _caret = Display.Object.CreateChild("Caret");
            _caret.Add(new Image { Color = CaretColor, ReceivesHits = false });
            _caret.Rectangle!.Anchor = Anchor.Left;
            _caret.Rectangle.Size = new Vector2(3, Display.Size * 1.1f);
        }
        _caret.ActiveSelf = _sinceTyped % (2 * BlinkTime) < BlinkTime;
        var letters = Display.Set(Display.Rectangle.Size);
        _caret.Rectangle!.Offset = new Vector2((LineStart - Display.Rectangle.Bounds.Min.X) / Display.Object.Scale.X + letters.X(_position), 0);
    }

    /// <summary>Where the first letter begins, in pixels.</summary>
    private float LineStart
    {
        get
        {
            var bounds = Display.Rectangle.Bounds;
            var free = bounds.Size.X - Display.Extent.X * Display.Object.Scale.X;
            return bounds.Min.X + free * Display.Align.Span().Centre.X;
        }
    }

    private void Show() => Display.Content = _content;
}
