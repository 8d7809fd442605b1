using System.Globalization;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle;

/// <summary>A named model. If there is one sprite for each side, the name has a * in place of the side.</summary>
public sealed record BattleModel(string Name, Func<Model> Build)
{
    /// <summary>Whether the model is close enough to the ground to need a shadow there.</summary>
    public bool CastsShadow { get; init; } = true;

    /// <summary>Pixels per world unit. Typical windows show models at a lower resolution.</summary>
    public const int Unit = 80;

    /// <summary>Pixels per world unit for shadows. These are soft, so half the resolution is enough.</summary>
    public const int ShadowUnit = Unit / 2;

    public string NameFor(Side side) => Name.Replace("*", side.ToString().ToLower(CultureInfo.InvariantCulture));

    /// <summary>Draws each model for both sides, or only once if its name has no *.</summary>
    public static IReadOnlyList<Sprite> Draw(IReadOnlyList<BattleModel> models, Func<float, Pen> pen) => models
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .SelectMany(model =>
        {
            var drawing = new Drawing(model.Build(), pen(Unit));
            return (model.Name.Contains('*') ? [Side.Home, Side.Visitor] : new[] { Side.Home })
                .Select(side => drawing.Paint(model.NameFor(side), side).Trim());
        })
        .ToList();

    /// <summary>Draws the shadows of models. They are the same for both sides.</summary>
    public static IReadOnlyList<Sprite> DrawShadows(IReadOnlyList<BattleModel> models) => models
        .AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism)
        .Select(model => Shadow.Cast(model.Name.Contains('*') ? model.Name.Replace("*", "shadow") : model.Name + "_shadow", model.Build(), ShadowUnit).Trim())
        .ToList();
}
