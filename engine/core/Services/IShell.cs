namespace Engine.Services;

/// <summary>What the player's desktop does for a program.</summary>
public interface IShell
{
    /// <summary>The text that was copied last.</summary>
    string Clipboard { get; set; }

    /// <summary>Shows a web page in the player's browser.</summary>
    void Open(Uri page);

    /// <summary>Shows a page that lies beside the program in the player's browser.</summary>
    void OpenFile(string path);

    /// <summary>Takes the program's window out of the player's sight; the program goes on.</summary>
    void Minimise();
}

/// <summary>Stands in where there is no desktop: keeps what is copied, and remembers what should have been shown.</summary>
public sealed class HeadlessShell : IShell
{
    public string Clipboard { get; set; } = "";

    public Uri? Opened { get; private set; }

    /// <summary>Whether the window should be out of sight.</summary>
    public bool Minimised { get; private set; }

    public void Open(Uri page) => Opened = page;

    public void OpenFile(string path) => Opened = new Uri(path);

    public void Minimise() => Minimised = true;
}
