namespace Qel.Modules.Device;

/// <summary>Desktop substitute for the phone library that adds the player's identity to native requests. Does nothing.</summary>
public sealed class HeaderMirror
{
    public void setPlatformHeaderFromJSON(string headers)
    {
    }
}
