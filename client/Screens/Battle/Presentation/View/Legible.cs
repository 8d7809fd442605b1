using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Game.Input;

namespace Taloran.Client.Game.View;

/// <summary>Lets a sign on the field grow in windows where its letters would be too small to read.</summary>
public sealed class Legible : Component
{
    /// <summary>The size on the screen that its letters have at least.</summary>
    [Authored(Optional = true)]
    private float _minPixels = 14;

    private Vector3 _scale;
    private float _letters;

    protected override void OnCreated()
    {
        _scale = Object.LocalScale;
        var text = Object.GetBelow<Text>()!;
        _letters = text.Size * text.Object.Scale.Y;
        Host.Display.Resized += Fit;
        Fit();
    }

    protected override void OnDestroyed() => Host.Display.Resized -= Fit;

    private void Fit() => Object.LocalScale = _scale * Math.Max(1, _minPixels / (_letters * MainCamera.Find().Scale));
}
