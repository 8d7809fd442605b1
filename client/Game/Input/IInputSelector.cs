using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Input;

/// <summary>Selects the troops or the terrain that the player's next order is for.</summary>
public interface IInputSelector
{
    /// <summary>Returns the selected troops that can follow an order now.</summary>
    List<TroopEntity> Troops();

    bool Empty();

    /// <summary>Returns whether all selected troops are held by fights and cannot follow an order now.</summary>
    bool AllHeld();

    /// <summary>
    /// Returns the centre of the selection, or the world's origin if nothing is selected. Troops that are held by a fight only
    /// count if all selected troops are held.
    /// </summary>
    Vector3 Centroid();

    /// <summary>Replaces the selection with the terrain or the team's troops at a screen position.</summary>
    void Select(Vector2 screenPosition, Team team);

    /// <summary>Stops updating the highlights so that they keep showing which troops follow the order just given.</summary>
    void FreezeHighlights();

    void Clear();
}
