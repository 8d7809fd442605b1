using System.Globalization;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle;

/// <summary>A model with its name, in which * stands for the side.</summary>
public sealed record Thing(string Name, Func<Model> Build)
{
    /// <summary>Whether it is so near the ground that it needs a shadow there.</summary>
    public bool Shades { get; init; } = true;

    /// <summary>Pixels of one world unit: a little more than a common window shows.</summary>
    public const int Unit = 80;

    /// <summary>Shadows are soft and need half of it.</summary>
    public const int ShadowUnit = Unit / 2;

    public string NameFor(Side side) => Name.Replace("*", side.ToString().ToLower(CultureInfo.InvariantCulture));

    /// <summary>Draws things for both sides, or once if their name leaves no place for a side.</summary>
    public static IReadOnlyList<Sprite> Draw(IReadOnlyList<Thing> things, Func<float, Pen> pen) => things
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .SelectMany(thing =>
        {
            var drawing = new Drawing(thing.Build(), pen(Unit));
            return (thing.Name.Contains('*') ? [Side.Home, Side.Visitor] : new[] { Side.Home })
                .Select(side => drawing.Paint(thing.NameFor(side), side).Trim());
        })
        .ToList();

    /// <summary>Draws the shadows of things; both sides throw the same.</summary>
    public static IReadOnlyList<Sprite> DrawShadows(IReadOnlyList<Thing> things) => things
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .Select(thing => Shadow.Cast(thing.Name.Contains('*') ? thing.Name.Replace("*", "shadow") : thing.Name + "_shadow", thing.Build(), ShadowUnit).Trim())
        .ToList();
}
