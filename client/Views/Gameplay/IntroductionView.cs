using Engine.Animation;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Introduces both players before a battle and then hides automatically.</summary>
public sealed class IntroductionView : Element
{
    [Authored]
    private PlayerView _home = null!;

    [Authored]
    private PlayerView _visitor = null!;

    [Authored]
    private Clip _clip = null!;

    [Authored]
    private SceneObject _skip = null!;

    /// <summary>Raised when the player skips the introduction.</summary>
    public event Action? TapAction;

    public Profile HomeProfile
    {
        set => _home.Profile = value;
    }

    public Profile VisitorProfile
    {
        set => _visitor.Profile = value;
    }

    /// <summary>Whether taps skip the introduction instead of reaching the field behind it.</summary>
    public bool ReadyToSkip
    {
        set => _skip.ActiveSelf = value;
    }

    public void OnTap()
    {
        Host.Interface.Pointer.IgnoreSeries();
        TapAction?.Invoke();
    }

    public void Hide() => Object.ActiveSelf = false;

    public void Show()
    {
        Object.ActiveSelf = true;
        Require<Skeleton>().Play(_clip).Completed += Hide;
    }
}
