using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Input;

namespace Taloran.Client.Game.View;

/// <summary>Lets a sign on the field grow in windows where its letters would be too small to read.</summary>
public sealed class Legible : Component
{
    private const float MinPixels = 14;

    /// <summary>How many times as large it becomes at most, so that it leaves room for what is beside it.</summary>
    [Authored(Optional = true)]
    private float _maxGrowth = float.PositiveInfinity;

    private Vector3 _originalScale;
    private float _textHeight;

    protected override void OnCreated()
    {
        _originalScale = Object.LocalScale;
        var text = Object.GetBelow<Text>()!;
        _textHeight = text.Size * text.Object.Scale.Y;
        Host.Display.Resized += Fit;
        Fit();
    }

    protected override void OnDestroyed() => Host.Display.Resized -= Fit;

    private void Fit() => Object.LocalScale = _originalScale * Math.Clamp(MinPixels / (_textHeight * MainCamera.Find().Scale), 1, _maxGrowth);
}
