using Engine.Services;
using Taloran.Client.App;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Whoever closes the window in a battle gives up, and is told so at the next start. A crash or a lost connection costs nobody anything.</summary>
internal static class LeftBattle
{
    private const string Key = "leftBattle";

    public static void Watch(IGameplay gameplay, Application application, Action? giveUp = null)
    {
        gameplay.OnStart += () => application.Quitting += Leave;
        gameplay.OnDisconnected += () => application.Quitting -= Leave;
        gameplay.OnFinished += _ => application.Quitting -= Leave;

        void Leave()
        {
            EnvPlayerPrefs.SetBool(Key, true);
            EnvPlayerPrefs.Save();
            giveUp?.Invoke();
        }
    }

    /// <summary>Answers once for each such battle.</summary>
    public static bool TakeNews()
    {
        if (!EnvPlayerPrefs.GetBool(Key))
            return false;
        EnvPlayerPrefs.DeleteKey(Key);
        EnvPlayerPrefs.Save();
        return true;
    }
}
