using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>A text field with a single line. Long text scrolls so that the caret stays visible.</summary>
public sealed class TextInput : Element, IClickHandler, ITextInputTarget
{
    private const float BlinkTime = 0.5f;

    private static readonly Color CaretColor = Color.Parse("#3F8FE8");
    private static readonly Color SelectionColor = Color.Parse("#3F8FE855");

    private readonly TextLayout _fullLayout = new();
    private SceneObject? _caret;
    private string _content = "";
    private int _position;
    private int _firstVisible;
    private float _sinceTyped;
    private bool _isAllSelected;

    /// <summary>The component that shows the content, usually on a child object.</summary>
    public Text Display { get; set; } = null!;

    /// <summary>The maximum number of characters.</summary>
    public int Limit { get; set; } = ushort.MaxValue;

    public bool Interactable { get; set; } = true;

    public string Content
    {
        get => _content;
        set
        {
            var previous = _content;
            SetQuietly(value);
            if (_content != previous)
                Changed?.Invoke(_content);
        }
    }

    public event Action<string>? Changed;

    /// <summary>Raised when the player presses Enter.</summary>
    public event Action<string>? Submitted;

    private bool IsFocused => Host.Interface.Focus == this;

    /// <summary>Changes the content without raising <see cref="Changed"/>.</summary>
    public void SetQuietly(string value)
    {
        _content = value.Length > Limit ? value[..Limit] : value;
        MoveTo(IsFocused ? _position : _content.Length);
    }

    public void OnClicked(PointerEvent click)
    {
        if (!Interactable)
            return;
        var layout = Display.UpdateLayout(Display.Rectangle.Size);
        var x = (click.Position.X - LineStart) / Display.Object.Scale.X;
        var end = Display.Content.Length;
        // A click beyond the end of the text puts the caret after the last character, even if the last word runs in the other direction.
        var isAfterEnd = layout.IsRightToLeft ? x < 0 : x > layout.Extent.X;
        var position = isAfterEnd ? end : FindCaretPositions(layout, end).MinBy(i => Math.Abs(layout.GetCaretX(i) - x));
        position += IsFocused ? _firstVisible : 0;
        Host.Interface.SetFocus(this);
        MoveTo(position);
    }

    public void OnTyped(string text)
    {
        // Ignores characters that no font can show, because players could not see and correct them.
        text = string.Concat(text.Where(c => Fonts.FindFor(c, Fonts.Of(Display.Weight)) != null));
        if (_isAllSelected && text.Length > 0)
            (_content, _position) = ("", 0);
        var available = Limit - _content.Length;
        if (text.Length > available)
            text = text[..Math.Max(available, 0)];
        Change(_content.Insert(_position, text), _position + text.Length);
    }

    public void OnKey(EditKey key)
    {
        switch (key)
        {
            case EditKey.Left:
                MoveTo(FindNextPosition(-1));
                break;
            case EditKey.Right:
                MoveTo(FindNextPosition(1));
                break;
            case EditKey.Home:
                MoveTo(0);
                break;
            case EditKey.End:
                MoveTo(_content.Length);
                break;
            case EditKey.SelectAll:
                MoveTo(_content.Length);
                _isAllSelected = _content.Length > 0;
                break;
            case EditKey.Backspace or EditKey.Delete when _isAllSelected:
                Change("", 0);
                break;
            case EditKey.Backspace when _position > 0:
                Change(_content.Remove(_position - 1, 1), _position - 1);
                break;
            case EditKey.Delete when _position < _content.Length:
                // Deletes a letter together with its accents, which would otherwise join the letter before it.
                var next = FindCaretPositions(UpdateFullLayout(), _content.Length).Where(i => i > _position).Min();
                Change(_content.Remove(_position, next - _position), _position);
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
        _isAllSelected = false;
        if (_caret.Exists())
            _caret.ActiveSelf = false;
        Show();
    }

    protected internal override void OnCreated()
    {
        Show();
    }

    protected internal override void OnDisabled()
    {
        if (IsFocused)
            Host.Interface.SetFocus(null);
    }

    protected internal override void OnFrame()
    {
        if (!IsFocused)
            return;
        _sinceTyped += Host.FrameTime;
        if (!_caret.Exists())
        {
            _caret = Display.Object.CreateChild("Caret");
            _caret.Add(new Image { ReceivesHits = false });
            _caret.Rectangle!.Anchor = Anchor.Left;
        }
        _caret.ActiveSelf = _isAllSelected || _sinceTyped % (2 * BlinkTime) < BlinkTime;
        _caret.Get<Image>()!.Color = _isAllSelected ? SelectionColor : CaretColor;
        var layout = Display.UpdateLayout(Display.Rectangle.Size);
        _caret.Rectangle!.Size = new Vector2(_isAllSelected ? layout.Extent.X : 3, Display.Size * 1.1f);
        var start = (LineStart - Display.Rectangle.Bounds.Min.X) / Display.Object.Scale.X;
        _caret.Rectangle!.Offset = new Vector2(start + (_isAllSelected ? 0 : layout.GetCaretX(_position - _firstVisible)), 0);
    }

    /// <summary>The left edge of the visible text, in pixels.</summary>
    private float LineStart
    {
        get
        {
            var bounds = Display.Rectangle.Bounds;
            var free = bounds.Size.X - Display.Extent.X * Display.Object.Scale.X;
            return bounds.Min.X + free * Display.Align.Span().Centre.X;
        }
    }

    /// <summary>
    /// Returns the next position of the caret to the left or right. In text with both writing directions, this can be earlier or later
    /// in the string.
    /// </summary>
    private int FindNextPosition(int direction)
    {
        var fullLayout = UpdateFullLayout();
        var x = fullLayout.GetCaretX(_position);
        return FindCaretPositions(fullLayout, _content.Length)
            .Where(i => (fullLayout.GetCaretX(i) - x) * direction > 0)
            .DefaultIfEmpty(_position)
            .MinBy(i => (Math.Abs(fullLayout.GetCaretX(i) - x), Math.Abs(i - _position)));
    }

    /// <summary>Returns all possible positions of the caret. Positions within a letter of several characters are not included.</summary>
    private static IEnumerable<int> FindCaretPositions(TextLayout layout, int end) =>
        Enumerable.Range(0, layout.Lines[0].End).Select(i => layout[i].TextIndex).Append(end);

    /// <summary>Lays out the whole content in one line, regardless of the available space.</summary>
    private TextLayout UpdateFullLayout()
    {
        _fullLayout.Update(_content, Display.Style with { Wraps = false }, Vector2.Zero);
        return _fullLayout;
    }

    private void Change(string content, int position)
    {
        // The caret must be in the right position before the event is raised, because a listener may change the content again.
        _position = position;
        Content = content;
    }

    private void MoveTo(int position)
    {
        _position = Math.Clamp(position, 0, _content.Length);
        _sinceTyped = 0;
        _isAllSelected = false;
        Show();
    }

    private void Show()
    {
        if (Display == null!)
            return;
        if (!IsFocused)
        {
            _firstVisible = 0;
            Display.Content = _content;
            return;
        }
        // Leaves a small margin because the visible part can be slightly wider on its own than as part of the whole text.
        var available = Display.Rectangle.Size.X - 2;
        var fullLayout = UpdateFullLayout();
        _firstVisible = Math.Min(_firstVisible, _position);
        while (_firstVisible < _position && fullLayout.Measure(_firstVisible.._position) > available)
            _firstVisible++;
        while (_firstVisible > 0 && fullLayout.Measure((_firstVisible - 1).._content.Length) <= available)
            _firstVisible--;
        var end = _position;
        while (end < _content.Length && fullLayout.Measure(_firstVisible..(end + 1)) <= available)
            end++;
        Display.Content = _content[_firstVisible..end];
    }
}
