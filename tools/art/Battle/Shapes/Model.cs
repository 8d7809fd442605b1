using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle.Shapes;

/// <summary>An object on the battlefield, built from parts.</summary>
public sealed class Model
{
    private readonly List<Part> _parts = [];

    public IEnumerable<Shape> Shapes => _parts.SelectMany(p => p.Shapes);

    public Part Add(Frame frame, Material material)
    {
        var part = new Part(frame, material);
        _parts.Add(part);
        return part;
    }
}
