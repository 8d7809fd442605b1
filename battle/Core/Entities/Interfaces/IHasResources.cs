using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IHasResources : IHasTeam
{
    int GetResource(ResourceType type);

    /// <summary>Sets the amount of a resource. Returns false if the owner cannot hold this type.</summary>
    bool SetResource(ResourceType type, int amount);
}

/// <summary>The amount of a resource that an owner has, and the amount that was required.</summary>
public readonly record struct MissingResource(Resource Current, Resource Required);

public static class HasResourcesExtensions
{
    /// <summary>Returns the first resource that the owner does not have enough of, or null.</summary>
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

    /// <summary>Adds to the owner's resources. Returns false if the owner cannot hold this type.</summary>
    public static bool AddResource(this IHasResources owner, Resource resource) =>
        owner.SetResource(resource.Type, owner.GetResource(resource.Type) + resource.Amount);

    /// <summary>Subtracts an amount. If the owner has too little, changes nothing and returns false.</summary>
    public static bool RemoveResource(this IHasResources owner, Resource resource)
    {
        var held = owner.GetResource(resource.Type);
        if (held < resource.Amount)
            return false;
        owner.SetResource(resource.Type, held - resource.Amount);
        return true;
    }

    /// <summary>Subtracts several amounts. If the owner cannot afford some of them, skips these and returns false.</summary>
    public static bool RemoveResources(this IHasResources owner, params ReadOnlySpan<Resource> resources)
    {
        var complete = true;
        foreach (var resource in resources)
            complete &= owner.RemoveResource(resource);
        return complete;
    }
}
