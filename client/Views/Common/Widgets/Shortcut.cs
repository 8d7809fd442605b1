using System.Numerics;
using Engine.Content;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Keyboard shortcut: some keys click the button beside it while nothing covers that.</summary>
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
        // At a corner: in the middle of a large button lies what it is about.
        var hit = Host.Interface.HitTest(Rectangle.Bounds.Min + Vector2.One)?.Object;
        while (hit != null && hit != Object)
            hit = hit.Parent;
        return hit != null;
    }
}
