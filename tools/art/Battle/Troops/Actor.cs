using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Troops;

/// <summary>A troop or building that can turn. Defines its clips and builds its model at any moment of a clip.</summary>
public abstract class Actor
{
    /// <summary>The scale of common soldiers.</summary>
    protected const float Soldier = 1.04f;

    /// <summary>One instance of each subclass. New classes are included automatically.</summary>
    public static IReadOnlyList<Actor> All { get; } =
    [
        .. typeof(Actor).Assembly.GetTypes()
            .Where(t => t.IsSubclassOf(typeof(Actor)) && !t.IsAbstract)
            .OrderBy(t => t.Name)
            .Select(t => (Actor)Activator.CreateInstance(t)!),
    ];

    /// <summary>The compass directions that are drawn. The game mirrors these sprites for the other directions.</summary>
    public static IReadOnlyList<int> Directions { get; } = [270, 292, 315, 338, 0, 22, 45, 67, 90];

    public string Name => string.Concat(GetType().Name.Select(static (c, i) => i > 0 && char.IsUpper(c) ? "_" + c : c.ToString())).ToLowerInvariant();

    public abstract IReadOnlyList<Clip> Clips { get; }

    protected virtual float Scale => Soldier;

    public Model Build(Moment moment, float direction)
    {
        var model = new Model();
        Build(model, Frame.Facing(direction, Scale), moment);
        return model;
    }

    protected abstract void Build(Model model, Frame ground, Moment moment);
}
