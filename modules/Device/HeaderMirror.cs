namespace Qel.Modules.Device;

/// <summary>Passes the player's identity to the native libraries of a phone, for their requests. Not needed on a desktop.</summary>
public sealed class HeaderMirror
{
    public void setPlatformHeaderFromJSON(string headers)
    {
    }
}
