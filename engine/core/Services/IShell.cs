namespace Engine.Services;

/// <summary>The features of the player's desktop that programs can use.</summary>
public interface IShell
{
    string Clipboard { get; set; }

    /// <summary>Opens a web page in the player's browser.</summary>
    void Open(Uri page);

    /// <summary>Opens a local HTML file in the player's browser.</summary>
    void OpenFile(string path);

    /// <summary>Minimises the program's window. The program keeps running.</summary>
    void Minimise();
}

/// <summary>Stands in for the desktop if there is none. It stores the copied text and the last page that would have been opened.</summary>
public sealed class HeadlessShell : IShell
{
    public string Clipboard { get; set; } = "";

    public Uri? Opened { get; private set; }

    /// <summary>Whether <see cref="Minimise"/> has been called.</summary>
    public bool Minimised { get; private set; }

    public void Open(Uri page) => Opened = page;

    public void OpenFile(string path) => Opened = new Uri(path);

    public void Minimise() => Minimised = true;
}
