namespace Qel.Modules.Device;

/// <summary>On a phone, passes the player's identity to the native libraries for their requests. Does nothing on a desktop.</summary>
public sealed class HeaderMirror
{
    public void setPlatformHeaderFromJSON(string headers)
    {
    }
}
