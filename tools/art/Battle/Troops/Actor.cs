using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Troops;

/// <summary>Something that turns and moves: its clips, and the model that each moment of them shows.</summary>
public abstract class Actor
{
    /// <summary>The scale of common soldiers.</summary>
    protected const float Soldier = 1.04f;

    /// <summary>One of each kind; a new class is among them by itself.</summary>
    public static IReadOnlyList<Actor> All { get; } =
        [.. typeof(Actor).Assembly.GetTypes().Where(t => t.IsSubclassOf(typeof(Actor)) && !t.IsAbstract).OrderBy(t => t.Name).Select(t => (Actor)Activator.CreateInstance(t)!)];

    /// <summary>The directions that are drawn; the game mirrors them for the others.</summary>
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
