using System.Collections;

namespace Taloran.Art.Battle.Rendering;

/// <summary>What some materials are replaced by, so that one model fits several landscapes.</summary>
public sealed class MaterialOverrides : IEnumerable<KeyValuePair<Material, Material>>
{
    private readonly Dictionary<Material, Material> _materials = new(ReferenceEqualityComparer.Instance);

    /// <summary>What lies on everything that looks up, like snow; null for nothing.</summary>
    public Paint? Cover { get; init; }

    public Material this[Material common]
    {
        get => _materials.GetValueOrDefault(common, common);
        init => _materials[common] = value;
    }

    public IEnumerator<KeyValuePair<Material, Material>> GetEnumerator() => _materials.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
