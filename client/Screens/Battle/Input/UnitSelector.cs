using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Physics;
using Engine.Scenes;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Input;

/// <summary>
/// Selects the troops under the finger and, by flood fill, all of their side that stand close to one another around
/// them. Those who are bound by a fight stay selected, but are marked and do not go, until they are free.
/// </summary>
public sealed class UnitSelector : Component, IInputSelector
{
    private const float TroopHeight = 1;

    private readonly List<TroopController> _controllers = [];
    private readonly List<RayHit> _hits = [];

    [Authored]
    private string _unitLayer = null!;

    [Authored(Optional = true)]
    private float _touchRadius = 1;

    [Authored(Optional = true)]
    private float _sweepRadius = 0.75f;

    private Camera _mainCamera = null!;
    private bool _settled;

    private static PhysicsSpace Physics => PresentationWorld.Find()!.World.Scene.Physics;

    public List<TroopEntity> Troops()
    {
        ForgetFallen();
        return [.. _controllers.Where(static controller => controller.FollowsOrders).Select(static controller => controller.Entity)];
    }

    public bool Empty()
    {
        ForgetFallen();
        return _controllers.Count == 0;
    }

    public bool Held()
    {
        ForgetFallen();
        return _controllers.TrueForAll(static controller => !controller.FollowsOrders);
    }

    public Vector3 Centroid() => Held() ? _controllers.Select(static controller => controller.Entity).Centroid() : Troops().Centroid();

    public void Select(Vector2 screenPosition, Team team)
    {
        Clear();
        // Billboards: troops stand upright, so who is touched at the head has the feet nearer to the player than the ground under the finger.
        Sweep(_mainCamera.ToGround(screenPosition), _touchRadius, TroopHeight, team);
        // Lines of different troops march and stand further apart, before and behind one another, than those of a line do.
        for (var i = 0; i < _controllers.Count; i++)
            Sweep(_controllers[i].Object.Position + new Vector3(0, 0, _sweepRadius), _sweepRadius, 2 * _sweepRadius, team);
    }

    public void Settle() => _settled = true;

    public void Clear()
    {
        _settled = false;
        ForgetFallen();
        foreach (var controller in _controllers)
            controller.RemoveHighlight();
        _controllers.Clear();
    }

    protected override void OnCreated() => _mainCamera = MainCamera.Find();

    protected override void OnFrame()
    {
        if (_settled)
            return;
        ForgetFallen();
        foreach (var controller in _controllers)
            Light(controller);
    }

    private static void Light(TroopController controller)
    {
        if (controller.FollowsOrders)
            controller.Highlight();
        else
            controller.Hold();
    }

    /// <summary>Selects all of a side whom a ball meets that moves towards the player.</summary>
    private void Sweep(Vector3 from, float radius, float way, Team team)
    {
        Physics.SphereCastAll(from, radius, -Vector3.UnitZ, way, _unitLayer, _hits);
        foreach (var hit in _hits)
            Add(hit.Collider, team);
    }

    private void Add(Collider collider, Team team)
    {
        if (collider.Get<TroopController>() is not { } controller || controller.Entity.Team != team || controller.Entity.Dead() || _controllers.Contains(controller))
            return;
        _controllers.Add(controller);
        Light(controller);
    }

    // Troops fall while they are being led.
    private void ForgetFallen() => _controllers.RemoveAll(static controller => !controller.Exists() || controller.Entity.Dead());
}
