namespace Qel.Modules.Device;

/// <summary>Tells the phone's own libraries who the player is, for their requests; a desktop has none that send any.</summary>
public sealed class HeaderMirror
{
    public void setPlatformHeaderFromJSON(string headers)
    {
    }
}
