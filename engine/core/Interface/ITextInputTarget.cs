namespace Engine.Interface;

/// <summary>A component that receives typed text while it has the focus.</summary>
public interface ITextInputTarget
{
    void OnTyped(string text);

    void OnKey(EditKey key);

    void OnFocusLost();
}

public enum EditKey
{
    Left,
    Right,
    Home,
    End,
    Backspace,
    Delete,
    Enter,
    Escape,
    SelectAll,
}
