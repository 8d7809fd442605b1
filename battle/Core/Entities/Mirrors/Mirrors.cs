/*
 * Turns values into their counterparts for the opposing side, for example by swapping teams or
 * negating directions. An entity picks a mirror by naming its type in the SyncProperty attribute
 * of a field. Positions and directions are both Vector3, so the compiler does not notice if the
 * wrong one of the two is named.
 */
using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Mirrors;

public sealed class PositionMirror : BasePropertyMirror<Vector3>
{
    protected override Vector3 Mirror(Vector3 value) => Utils.ReflectPositionOnCenter(value);
}

public sealed class NullablePositionMirror : BasePropertyMirror<Vector3?>
{
    protected override Vector3? Mirror(Vector3? value) => value is { } position ? Utils.ReflectPositionOnCenter(position) : null;
}

public sealed class DirectionMirror : BasePropertyMirror<Vector3>
{
    protected override Vector3 Mirror(Vector3 value) => -value;
}

public sealed class BuildingDirectionMirror : BasePropertyMirror<BuildingDirection>
{
    protected override BuildingDirection Mirror(BuildingDirection value) => value.OppositeDirection();
}

public sealed class TeamMirror : BasePropertyMirror<Team>
{
    protected override Team Mirror(Team value) => value.Opposite();
}

/// <summary>Swaps the bits of the two teams in a visibility mask.</summary>
public sealed class VisibilityMirror : BasePropertyMirror<byte>
{
    private static readonly int Home = Team.Home.Mask();
    private static readonly int Visitor = Team.Visitor.Mask();

    /// <summary>
    /// Clears both team bits, then sets each from the other's old value; other bits stay as they
    /// are. A mask with only the Home bit gets only the Visitor bit, while one with both or neither
    /// does not change.
    /// </summary>
    protected override byte Mirror(byte value) =>
        (byte)((value & ~(Home | Visitor)) | ((value & Home) != 0 ? Visitor : 0) | ((value & Visitor) != 0 ? Home : 0));
}
