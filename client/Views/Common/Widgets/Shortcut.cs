using System.Numerics;
using Engine.Content;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Lets players press a key instead of clicking the button on the same object. Has no effect while something covers the button.</summary>
public sealed class Shortcut : Element
{
    [Authored]
    private string[] _keys = [];

    protected override void OnEnabled() => Host.Interface.KeyPressed += OnKeyPressed;

    protected override void OnDisabled() => Host.Interface.KeyPressed -= OnKeyPressed;

    private void OnKeyPressed(string key)
    {
        if (_keys.Contains(key) && CanvasGroup.AllowsInput(Object) && IsOnTop())
            Require<Button>().OnClicked(default);
    }

    private bool IsOnTop()
    {
        // Tests a corner because the button may be the background of a popup, whose panel covers the middle.
        var hit = Host.Interface.HitTest(Rectangle.Bounds.Min + Vector2.One)?.Object;
        while (hit != null && hit != Object)
            hit = hit.Parent;
        return hit != null;
    }
}
