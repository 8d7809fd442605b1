using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Input;

namespace Taloran.Client.Game.View;

/// <summary>Enlarges a sign on the field if its text would be too small to read in this window.</summary>
public sealed class Legible : Component
{
    private const float MinPixels = 14;

    /// <summary>The maximum scale factor. A larger sign would cover its surroundings.</summary>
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
