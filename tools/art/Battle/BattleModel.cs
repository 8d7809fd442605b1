using System.Globalization;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle;

/// <summary>A model with its name, in which * stands for the side.</summary>
public sealed record BattleModel(string Name, Func<Model> Build)
{
    /// <summary>Whether it is so near the ground that it needs a shadow there.</summary>
    public bool CastsShadow { get; init; } = true;

    /// <summary>Pixels of one world unit: a little more than a common window shows.</summary>
    public const int Unit = 80;

    /// <summary>Shadows are soft and need half of it.</summary>
    public const int ShadowUnit = Unit / 2;

    public string NameFor(Side side) => Name.Replace("*", side.ToString().ToLower(CultureInfo.InvariantCulture));

    /// <summary>Draws things for both sides, or once if their name leaves no place for a side.</summary>
    public static IReadOnlyList<Sprite> Draw(IReadOnlyList<BattleModel> models, Func<float, Pen> pen) => models
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .SelectMany(model =>
        {
            var drawing = new Drawing(model.Build(), pen(Unit));
            return (model.Name.Contains('*') ? [Side.Home, Side.Visitor] : new[] { Side.Home })
                .Select(side => drawing.Paint(model.NameFor(side), side).Trim());
        })
        .ToList();

    /// <summary>Draws the shadows of things; both sides throw the same.</summary>
    public static IReadOnlyList<Sprite> DrawShadows(IReadOnlyList<BattleModel> models) => models
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .Select(model => Shadow.Cast(model.Name.Contains('*') ? model.Name.Replace("*", "shadow") : model.Name + "_shadow", model.Build(), ShadowUnit).Trim())
        .ToList();
}
