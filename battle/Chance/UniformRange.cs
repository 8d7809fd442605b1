using Engine;
using Engine.Content;

namespace Taloran.Shared.Game.Util;

/// <summary>A range of integers. The upper bound is exclusive.</summary>
[AuthoredOrder(nameof(Min), nameof(Max))]
public sealed record UniformRange
{
    public int Min { get; init; }

    public int Max { get; init; }

    public int RandomUniform() => HostRandom.Current.Next(Min, Max);
}

/// <summary>A range of floating-point numbers.</summary>
[AuthoredOrder(nameof(Min), nameof(Max))]
public sealed record UniformFloatRange
{
    public float Min { get; init; }

    public float Max { get; init; }

    public float RandomUniform() => float.Lerp(Min, Max, HostRandom.Current.NextSingle());
}

internal static class HostRandom
{
    public static Random Current => EngineHost.Current?.Random ?? Random.Shared;
}
