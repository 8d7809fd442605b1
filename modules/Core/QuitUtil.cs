using Engine;

namespace Qel.Modules;

/// <summary>A way to leave the game.</summary>
public interface IAppQuitter
{
    void Quit();
}

/// <summary>Lets the player leave the game.</summary>
public static class QuitUtil
{
    public static void Quit() => EngineHost.Current!.Service<Quitter>().Quit();
}

/// <summary>Leaves as a phone's players expect it, unless told otherwise: the game goes on in the background.</summary>
public sealed class Quitter(IAppQuitter appQuitter)
{
    public Quitter() : this(new AndroidMoveTaskToBackQuitter())
    {
    }

    public void Quit() => appQuitter.Quit();
}

/// <summary>Sends the game to the background, where it is still there when the player comes back.</summary>
public sealed class AndroidMoveTaskToBackQuitter : IAppQuitter
{
    public void Quit() => EngineHost.Current!.Phone.Call("android.app.Activity", "moveTaskToBack", true);
}

/// <summary>Ends the program.</summary>
public sealed class EngineAppQuitter : IAppQuitter
{
    public void Quit() => EngineHost.Current!.Application.Quit();
}
