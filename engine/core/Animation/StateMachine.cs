using System.Numerics;
using Engine.Content;

namespace Engine.Animation;

/// <summary>A finite state machine that decides which clips an <see cref="Animator"/> plays. The first state in the list is the initial one.</summary>
public sealed class StateMachine : DataAsset
{
    [AuthoredCount(1)]
    public required AnimationState[] States { get; init; }

    /// <summary>If several transitions are possible, the first one is taken.</summary>
    public AnimationTransition[] Transitions { get; init; } = [];

    public override IEnumerable<(string Key, string Problem)> FindMistakes()
    {
        foreach (var name in Transitions.SelectMany(t => new[] { t.From, t.To }))
        {
            if (name.Length > 0 && !Array.Exists(States, s => s.Name == name))
                yield return ("transitions", $"there is no state '{name}'.");
        }
    }
}

/// <summary>A state of a <see cref="StateMachine"/>, with the clips that play in it.</summary>
public sealed class AnimationState
{
    public required string Name { get; init; }

    /// <summary>One clip, or one for each direction. If there are no clips, the object stays as it is.</summary>
    public DirectedClip[] Clips { get; init; } = [];

    /// <summary>Whether the clip repeats instead of stopping at its end.</summary>
    public bool Loops { get; init; } = true;

    /// <summary>The parameter for the x component of the direction, positive to the right.</summary>
    public string DirectionX { get; init; } = "dirX";

    /// <summary>The parameter for the y component of the direction, positive upwards.</summary>
    public string DirectionY { get; init; } = "dirY";

    /// <summary>
    /// The parameter for the starting point in the clip, as a fraction of its length. Different values keep nearby objects from moving
    /// in unison.
    /// </summary>
    public string Offset { get; init; } = "";
}

/// <summary>A clip for one direction. A state plays the clip whose direction is closest to the animator's current one.</summary>
public sealed class DirectedClip
{
    public required Clip Clip { get; init; }

    public Vector2 Direction { get; init; }
}

public sealed class AnimationTransition
{
    /// <summary>The state that the transition leaves, or empty for any state except <see cref="To"/>.</summary>
    public string From { get; init; } = "";

    [AuthoredText]
    public required string To { get; init; }

    /// <summary>Whether the clip must have reached its end.</summary>
    public bool AtEnd { get; init; }

    /// <summary>The conditions, all of which must be met.</summary>
    public AnimationCondition[] When { get; init; } = [];
}

/// <summary>
/// A condition for a parameter. If none of <see cref="Is"/>, <see cref="Above"/> and <see cref="Below"/> is set, the parameter must not
/// be 0 or false.
/// </summary>
public sealed class AnimationCondition
{
    public required string Parameter { get; init; }

    public float? Is { get; init; }

    public float? Above { get; init; }

    public float? Below { get; init; }

    // A comparison with null is false, so limits that are not set have no effect.
    public bool Holds(float value) => Is == null && Above == null && Below == null
        ? value != 0
        : value == (Is ?? value) && !(value <= Above) && !(value >= Below);
}
