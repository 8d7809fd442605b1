using System.Numerics;
using Engine.Content;

namespace Engine.Animation;

/// <summary>A finite state machine: which clips an <see cref="Animator"/> plays, and what leads from one state to the next. The first state is the one at the start.</summary>
public sealed class StateMachine : DataAsset
{
    [AuthoredCount(1)]
    public required AnimationState[] States { get; init; }

    /// <summary>Of several that are possible the first is taken.</summary>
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

/// <summary>What is played for as long as nothing leads on.</summary>
public sealed class AnimationState
{
    public required string Name { get; init; }

    /// <summary>One clip, or one for each direction; none leaves everything as it is.</summary>
    public DirectedClip[] Clips { get; init; } = [];

    /// <summary>Whether the clip begins again, or stays at its end.</summary>
    public bool Loops { get; init; } = true;

    /// <summary>The parameters that give the direction to the right and upwards.</summary>
    public string DirectionX { get; init; } = "dirX";

    public string DirectionY { get; init; } = "dirY";

    /// <summary>The parameter that says at which share of the clip to begin, so that neighbours do not move as one.</summary>
    public string Offset { get; init; } = "";
}

/// <summary>A clip that is played when the direction is nearer to its own than to any other's.</summary>
public sealed class DirectedClip
{
    public required Clip Clip { get; init; }

    public Vector2 Direction { get; init; }
}

/// <summary>Leads from one state to another.</summary>
public sealed class AnimationTransition
{
    /// <summary>The state that is left; empty for any.</summary>
    public string From { get; init; } = "";

    [AuthoredText]
    public required string To { get; init; }

    /// <summary>Whether the state's clip must have been played to its end.</summary>
    public bool AtEnd { get; init; }

    /// <summary>What must hold, all of it.</summary>
    public AnimationCondition[] When { get; init; } = [];
}

/// <summary>Tests a parameter; without limits it must not be 0 or false.</summary>
public sealed class AnimationCondition
{
    public required string Parameter { get; init; }

    public float? Is { get; init; }

    public float? Above { get; init; }

    public float? Below { get; init; }

    // A limit that is not set compares as false.
    public bool Holds(float value) => Is == null && Above == null && Below == null
        ? value != 0
        : value == (Is ?? value) && !(value <= Above) && !(value >= Below);
}
