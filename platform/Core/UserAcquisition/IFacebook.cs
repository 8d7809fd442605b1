namespace Orvalis.Platform.UserAcquisition;

/// <summary>Starts the social-login SDK once for all services.</summary>
public interface IFacebook
{
    /// <param name="onInitComplete">Called when the SDK is ready, at once when it is already.</param>
    /// <param name="onHideEngine">Called when the SDK covers the game (false) and when the game is seen again (true).</param>
    void Init(Action? onInitComplete, Action<bool>? onHideEngine);
}
