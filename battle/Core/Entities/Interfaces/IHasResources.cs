using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IHasResources : IHasTeam
{
    int GetResource(ResourceType type);

    /// <summary>Sets the amount held; false when this kind of resource cannot be held.</summary>
    bool SetResource(ResourceType type, int amount);
}

/// <summary>What an owner holds of a resource and what was asked for.</summary>
public readonly record struct MissingResource(Resource Current, Resource Required);

public static class HasResourcesExtensions
{
    /// <summary>The first of the resources that the owner cannot cover, or null.</summary>
    public static MissingResource? GetMissingResource(this IHasResources owner, params ReadOnlySpan<Resource> resources)
    {
        foreach (var resource in resources)
        {
            var held = owner.GetResource(resource.Type);
            if (resource.Amount > held)
                return new MissingResource(new Resource(resource.Type, held), resource);
        }
        return null;
    }

    public static bool HasResources(this IHasResources owner, params ReadOnlySpan<Resource> resources) =>
        owner.GetMissingResource(resources) == null;

    public static bool HasResource(this IHasResources owner, Resource resource) => owner.HasResources(resource);

    public static bool SetResource(this IHasResources owner, Resource resource) => owner.SetResource(resource.Type, resource.Amount);

    /// <summary>Adds to what the owner holds; false when this kind of resource cannot be held.</summary>
    public static bool AddResource(this IHasResources owner, Resource resource) =>
        owner.SetResource(resource.Type, owner.GetResource(resource.Type) + resource.Amount);

    /// <summary>Takes an amount if the owner holds as much; else changes nothing and returns false.</summary>
    public static bool RemoveResource(this IHasResources owner, Resource resource)
    {
        var held = owner.GetResource(resource.Type);
        if (held < resource.Amount)
            return false;
        owner.SetResource(resource.Type, held - resource.Amount);
        return true;
    }

    /// <summary>Takes each amount that the owner holds; false when some were missing, and the others are gone all the same.</summary>
    public static bool RemoveResources(this IHasResources owner, params ReadOnlySpan<Resource> resources)
    {
        var complete = true;
        foreach (var resource in resources)
            complete &= owner.RemoveResource(resource);
        return complete;
    }
}
