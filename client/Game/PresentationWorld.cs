using Engine.Scenes;
using Taloran.Client.Game.Cameras;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Presentation.Visibility;
using Taloran.Shared.Util;

namespace Taloran.Client.Game;

/// <summary>The copy of the battle that the player sees.</summary>
public sealed class PresentationWorld : Component, IPresentationWorld
{
    private const string SceneTag = "PresentationWorld";

    private VisibilityController _visibilityController = null!;
    private LightingCamera? _lightingCamera;

    public World World { get; private set; } = null!;

    public PresentationClock Clock { get; private set; } = null!;

    public PresentationState State { get; } = new();

    public IPresentationCamera? Camera => _lightingCamera.Exists() ? _lightingCamera : _lightingCamera = LightingCamera.Find(Host);

    public bool FogOfWar
    {
        get => !_visibilityController.AlwaysVisible;
        set => _visibilityController.AlwaysVisible = !value;
    }

    /// <summary>Returns the displayed battle of the current host, or null.</summary>
    public static PresentationWorld? Find() => Utils.FindByTag<PresentationWorld>(SceneTag);

    public void Run(PresentationClock.IEstimator estimator, int baseTick)
    {
        Clock.Estimator = estimator;
        Clock.Run(baseTick);
        if (FogView.Find(Host) is { } fog)
            (fog.State, fog.Intensity, fog.Lift) = (State, LightingCamera.Find(Host)!.FogIntensity, FogOfWar ? 0 : 1);
    }

    public void Cleanup() => World.Unload();

    protected override void OnCreated()
    {
        Object.Tag = SceneTag;
        World = new World("Presentation");
        Clock = Require<PresentationClock>();
        _visibilityController = Require<VisibilityController>();
        State.OnAddedEntity += MoveToScene;
        _visibilityController.Bind(State, Clock);
        World.Move(Object);
    }

    protected override void OnDestroyed() => State.OnAddedEntity -= MoveToScene;

    private void MoveToScene(IEntity entity) => World.Move(entity);
}
