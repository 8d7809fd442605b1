using System.Numerics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Makes a painted scene as high as the screen around it; what lies on it grows along.</summary>
public sealed class Backdrop : Element
{
    protected override void OnCreated()
    {
        Host.Display.Resized += Fit;
        Fit();
    }

    protected override void OnDestroyed() => Host.Display.Resized -= Fit;

    private void Fit() => Object.LocalScale = new Vector3(Object.Parent!.Rectangle!.Size.Y / Rectangle.Size.Y);
}
