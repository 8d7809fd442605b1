/*
 * Drives a text from one age counter: Rise resets it to zero, OnAnimate advances it, and Show
 * turns it into height and opacity.
 */
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>Shows an amount that was earned: it rises and fades.</summary>
public sealed class RisingNumber : Component
{
    private const float Length = 0.9f;
    private const float Height = 0.7f;

    [Authored] private Text _text = null!;

    private Vector3 _place;
    /// <summary>
    /// Starting at the full length keeps the number transparent until Rise is called.
    /// </summary>
    private float _age = Length;

    public void Rise(int amount)
    {
        _text.Content = $"+{amount}";
        _age = 0;
        Show();
    }

    protected override void OnCreated()
    {
        _place = Object.LocalPosition;
        Show();
    }

    protected override void OnAnimate()
    {
        if (_age >= Length)
            return;
        _age += Host.FrameTime;
        Show();
    }

    private void Show()
    {
        var share = Math.Min(_age / Length, 1);
        Object.LocalPosition = _place + new Vector3(0, Height * share, 0);
        // Opaque for the first two thirds, 0.6 seconds, then down to nothing at 0.9.
        _text.Color = _text.Color.WithAlpha(Math.Min(3 * (1 - share), 1));
    }
}
