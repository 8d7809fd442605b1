using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Game.Input;

/// <summary>Knows what the player's next command is for.</summary>
public interface IInputSelector
{
    /// <summary>The selected troops that follow orders.</summary>
    List<TroopEntity> Troops();

    bool Empty();

    /// <summary>Whether nothing of what is selected follows orders at the moment.</summary>
    bool Held();

    /// <summary>The middle of what is selected, or the world's origin.</summary>
    Vector3 Centroid();

    /// <summary>Selects what a side has under a pixel in place of what was selected.</summary>
    void Select(Vector2 screenPosition, Team team);

    /// <summary>Keeps it to be seen who follows the command that has just been given, whatever becomes of them.</summary>
    void Settle();

    void Clear();
}
