namespace Orvalis.Platform.UserAcquisition;

/// <summary>Starts the Facebook SDK once for all services.</summary>
public interface IFacebook
{
    /// <param name="onInitComplete">Called when the SDK is ready, or immediately if it already is.</param>
    /// <param name="onHideEngine">Called with false when the SDK covers the game, and with true when the game is visible again.</param>
    void Init(Action? onInitComplete, Action<bool>? onHideEngine);
}
