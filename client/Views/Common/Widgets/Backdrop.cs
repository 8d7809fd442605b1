using System.Numerics;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Scales a painted scene to the height of its parent.</summary>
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
