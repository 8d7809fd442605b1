using System.Collections;

namespace Taloran.Art.Battle.Rendering;

/// <summary>Replaces some materials so that the same model fits several landscapes.</summary>
public sealed class MaterialOverrides : IEnumerable<KeyValuePair<Material, Material>>
{
    private readonly Dictionary<Material, Material> _materials = new(ReferenceEqualityComparer.Instance);

    /// <summary>The paint of a cover, such as snow, on surfaces that face up. Null if there is none.</summary>
    public Paint? Cover { get; init; }

    public Material this[Material common]
    {
        get => _materials.GetValueOrDefault(common, common);
        init => _materials[common] = value;
    }

    public IEnumerator<KeyValuePair<Material, Material>> GetEnumerator() => _materials.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
