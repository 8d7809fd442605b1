using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Client.Game.Cameras;

/// <summary>Positions the camera above the battlefield so that the whole length of the field is visible.</summary>
public sealed class LightingCamera : Component, IPresentationCamera
{
    private const string SceneTag = "Battlefield";

    // The minimum visible height, relative to the width of the map.
    private const float MapRatio = 19.5f / 9;

    // The minimum visible width, relative to the width of the map. It is more than 1 because castles extend beyond the sides.
    private const float MinWidth = 1.09f;

    [Authored] private Camera _mainCamera = null!;

    /// <summary>How far the camera looks down, in degrees.</summary>
    [Authored] private float _angle;

    [Authored, AuthoredRange(0.1, 1000)] private float _mapWidthMeters;

    /// <summary>The fraction by which the view is narrowed.</summary>
    [Authored(Optional = true), AuthoredRange(0, 0.99)] private float _zoom;

    /// <summary>How dense the fog is where it has not lifted.</summary>
    [Authored(Optional = true), AuthoredRange(0, 1)]
    public float FogIntensity { get; private set; } = 1;

    /// <summary>Returns the camera above a host's battlefield, or null.</summary>
    public static LightingCamera? Find(EngineHost host) => host.FindByTag(SceneTag)?.Get<LightingCamera>();

    public void RevealFog(float time) => LiftFog(1, time);

    public void RestoreFog(float time) => LiftFog(0, time);

    /// <summary>Shakes the image of the battlefield.</summary>
    public void Shake() => _mainCamera.Object.ShakePosition(new Vector3(0.14f, 0.14f, 0), 0.7f, 25);

    protected override void OnCreated()
    {
        Object.Tag = SceneTag;
        _mainCamera.Object.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(_angle));
        Host.Display.Resized += FitToWindow;
        FitToWindow();
    }

    protected override void OnDestroyed() => Host.Display.Resized -= FitToWindow;

    private void FitToWindow()
    {
        var window = Host.Display.Size;
        var size = _mapWidthMeters * Math.Max(MapRatio, MinWidth * window.Y / window.X) / 2;
        _mainCamera.Object.LocalPosition = Vector3.Transform(new Vector3(0, size, -10), _mainCamera.Object.LocalRotation);
        _mainCamera.Size = size * (1 - _zoom);
    }

    private void LiftFog(float lift, float time)
    {
        if (FogView.Find(Host) is { } fog)
            Host.Tweens.Change(fog, static f => f.Lift, static (f, v) => f.Lift = v, (from, share) => float.Lerp(from, lift, share), time).With(Ease.Linear);
    }
}
