using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>Lets a team see a part of the map, even without troops or buildings there.</summary>
public sealed class VisibilityEntity : Entity, IPositionable, IHasFieldOfView
{
    [SyncProperty] private readonly Property<float> _fieldOfView = new();
    [SyncProperty] private readonly Property<Team> _team = new();

    public float FieldOfView { get => _fieldOfView.Value; set => _fieldOfView.Value = value; }

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => Object.Position; set => Object.Position = value; }

    public LiveSet<IEntity> CurrentView { get; } = new();
}
