using Engine.Animation;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Presents both players before a battle and makes way by itself.</summary>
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

    /// <summary>Raised when the player does not want to wait.</summary>
    public event Action? TapAction;

    public Profile HomeProfile
    {
        set => _home.Profile = value;
    }

    public Profile VisitorProfile
    {
        set => _visitor.Profile = value;
    }

    /// <summary>Whether a tap is meant for the introduction, and not for the field behind it.</summary>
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
