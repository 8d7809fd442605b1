using Engine.Content;

namespace Taloran.Shared.Game.Model;

public enum ResourceType
{
    None = -1,
    Gold,
    Food,
}

/// <summary>An amount of one type of resource, such as a price or an income.</summary>
public readonly record struct Resource(ResourceType Type, [AuthoredRange(0, int.MaxValue)] int Amount)
{
    public bool Empty => Amount == 0;

    public static Resource operator +(Resource resource, int amount) => resource with { Amount = resource.Amount + amount };

    public static Resource operator -(Resource resource, int amount) => resource with { Amount = resource.Amount - amount };

    public static Resource operator *(Resource resource, int factor) => resource with { Amount = resource.Amount * factor };

    /// <summary>Rounds towards zero. Division by zero returns an amount of 0.</summary>
    public static Resource operator /(Resource resource, int divisor) =>
        resource with { Amount = divisor == 0 ? 0 : resource.Amount / divisor };
}
