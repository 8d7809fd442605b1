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

/// <summary>Leaves the game. By default, only moves it to the background, as players expect on a phone.</summary>
public sealed class Quitter(IAppQuitter appQuitter)
{
    public Quitter() : this(new AndroidMoveTaskToBackQuitter())
    {
    }

    public void Quit() => appQuitter.Quit();
}

/// <summary>Moves the game to the background, where it stays until the player returns.</summary>
public sealed class AndroidMoveTaskToBackQuitter : IAppQuitter
{
    public void Quit() => EngineHost.Current!.Phone.Call("android.app.Activity", "moveTaskToBack", true);
}

/// <summary>Exits the program.</summary>
public sealed class EngineAppQuitter : IAppQuitter
{
    public void Quit() => EngineHost.Current!.Application.Quit();
}
