using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A group of marching troops, created by an order to move or by a terrain that sends its troops on.</summary>
public sealed class DynamicGroupEntity : Entity, IGroup
{
    public LiveSet<TroopEntity> Troops { get; } = new();

    public Dictionary<TroopEntity, Vector3> Formation { get; } = [];

    public Path Path { get; set; } = new();

    public Vector3 Position { get => Object.Position; set => Object.Position = value; }

    public bool CanGroup(TroopEntity other) => false;
}
