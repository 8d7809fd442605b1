using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Physics;
using Engine.Scenes;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Input;

/// <summary>Selects the terrain under the finger, and tells which one lies under a pixel.</summary>
public sealed class TerrainSelector : Component, IInputSelector
{
    private const float HighlightFadeTime = 2.5f;

    private readonly List<RayHit> _hits = [];

    [Authored]
    private string _terrainLayer = null!;

    private TerrainController? _selected;
    private Camera _mainCamera = null!;

    /// <summary>Always empty: terrains lead no troops themselves.</summary>
    public List<TroopEntity> Troops() => [];

    public bool Empty() => _selected == null;

    public bool Held() => false;

    public Vector3 Centroid() => _selected?.Entity.Position ?? default;

    public void Select(Vector2 screenPosition, Team team)
    {
        Clear();
        _selected = RaycastTerrain(screenPosition);
    }

    public void Settle()
    {
    }

    public void Clear()
    {
        _selected?.RemoveHighlight(HighlightFadeTime);
        _selected = null;
    }

    /// <summary>The terrain whose centre is nearest to the ground under a pixel, among those that lie there; null when none does.</summary>
    public TerrainController? RaycastTerrain(Vector2 screenPosition, TerrainEntity? ignored = null)
    {
        var (origin, direction) = _mainCamera.ToRay(screenPosition);
        PresentationWorld.Find()!.World.Scene.Physics.RaycastAll(origin, direction, float.PositiveInfinity, _terrainLayer, _hits);
        var ground = _mainCamera.ToGround(screenPosition);
        TerrainController? nearest = null;
        var least = float.PositiveInfinity;
        foreach (var hit in _hits)
        {
            if (hit.Collider.Get<TerrainController>() is not { } controller || controller.Entity == ignored)
                continue;
            var distance = Vector3.Distance(controller.Entity.Position, ground);
            if (distance < least)
                (nearest, least) = (controller, distance);
        }
        return nearest;
    }

    protected override void OnCreated() => _mainCamera = MainCamera.Find();
}
