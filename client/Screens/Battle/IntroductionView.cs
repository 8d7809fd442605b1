using Engine.Animation;
using Engine.Content;
using Engine.Interface;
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

    public Profile HomeProfile
    {
        set => _home.Profile = value;
    }

    public Profile VisitorProfile
    {
        set => _visitor.Profile = value;
    }

    public void Show()
    {
        Object.ActiveSelf = true;
        Require<Skeleton>().Play(_clip).Completed += () => Object.ActiveSelf = false;
    }
}
