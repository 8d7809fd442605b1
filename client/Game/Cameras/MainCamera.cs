/*
 * Looks up the battlefield's camera by its tag on each call and throws, rather than returning
 * null, when none exists.
 */
using Engine.Graphics;
using Taloran.Shared.Util;

namespace Taloran.Client.Game.Input;

/// <summary>Finds the camera that shows the battlefield.</summary>
internal static class MainCamera
{
    private const string Tag = "MainCamera";

    public static Camera Find() => Utils.FindByTag<Camera>(Tag) ?? throw new InvalidOperationException($"There is no camera with the tag '{Tag}'.");
}
