namespace Engine.Interface;

/// <summary>A component that takes what is typed while it has the focus.</summary>
public interface ITextInputTarget
{
    void OnTyped(string text);

    void OnKey(EditKey key);

    void OnFocusLost();
}

/// <summary>Keys that edit text.</summary>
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
