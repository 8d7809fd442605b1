using System.Net.NetworkInformation;
using Engine.Services;
using Logging;

namespace Engine.Desktop;

/// <summary>The desktop on which the window is shown.</summary>
public sealed class DesktopShell : IShell
{
    public string Clipboard
    {
        get => Sdl.ReadClipboard();
        set => _ = Sdl.SetClipboardText(value);
    }

    public bool Online => NetworkInterface.GetIsNetworkAvailable();

    public void Open(Uri page)
    {
        // Addresses come from servers; the desktop would start programs for other kinds.
        if (!page.IsAbsoluteUri || page.Scheme != Uri.UriSchemeHttps && page.Scheme != Uri.UriSchemeHttp || Sdl.OpenAddress(page.AbsoluteUri) != 0)
            Logger.LogWarn(nameof(DesktopShell), $"Could not open {page}.");
    }

    public void Minimise() => Sdl.Minimise();
}
