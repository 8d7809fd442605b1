using Engine.Animation;
using Engine.Content;
using Engine.Graphics;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// Assigns sprites and presentation templates to the battle data. Finds them by name: the data cannot refer to them because it
/// must also load without them.
/// </summary>
internal sealed class GameVisuals(GameData game, ContentLibrary library)
{
    /// <summary>The suffix of presentation templates. It follows the name of the entity's template or of the map skin.</summary>
    public const string TemplateSuffix = "Presentation";

    private const string BlueprintSuffix = "Blueprint";
    private const string PlaceholderSprite = "card_unknown";

    private readonly List<string> _warnings = [];

    /// <summary>Whether a library contains the templates that display battles.</summary>
    public static bool ExistIn(ContentLibrary library) => library.Templates.ContainsKey("PresentationWorld");

    /// <returns>Warnings about missing sprites, and about data that does not match the sprites.</returns>
    public IReadOnlyList<string> AssignAll()
    {
        AssignEntityTemplates();
        if (ExistIn(library))
        {
            CheckLevelSprites();
            CheckAttackDurations();
        }
        AssignSkins();
        AssignMaps();
        AssignCardFrames();
        return _warnings;
    }

    private void AssignEntityTemplates()
    {
        foreach (var entity in game.EntityDataset)
        {
            entity.VisualPrefab = library.Templates.GetValueOrDefault(entity.Prefab + TemplateSuffix);
            if (entity is BuildingData building)
                building.Blueprint = library.Templates.GetValueOrDefault(entity.Prefab + BlueprintSuffix);
        }
    }

    private void CheckLevelSprites()
    {
        foreach (var card in game.CardDataset.OfType<CollectorCardData>())
        {
            var (collector, drawnLevels) = (card.CollectorData, 0);
            while (library.Find<Sprite>($"{card.Key}_home_left_{drawnLevels + 1}") != null)
                drawnLevels++;
            if (drawnLevels > 0 && drawnLevels < collector.MaxLevel)
                _warnings.Add(collector.CreateError(
                    "maxLevel", $"only {drawnLevels} of its {collector.MaxLevel} levels are drawn; the last image stands in for the others.").Message);
        }
    }

    private void CheckAttackDurations()
    {
        foreach (var troop in game.EntityDataset.Troops)
        {
            var attack = troop.VisualPrefab!.Assets.OfType<Clip>().FirstOrDefault(static clip => clip.Name.Contains("_attack_"));
            if (attack != null && MathF.Abs(attack.Length - troop.BaseAttributes.AttackingDuration) > 0.001f)
                _warnings.Add(troop.CreateError(
                    "baseAttributes.attackingDuration", $"the animation '{attack.Name}' is {attack.Length} s long.").Message);
        }
    }

    private void AssignSkins()
    {
        var skins = library.All<MapSkinData>().ToList();
        foreach (var skin in skins)
            (skin.Sprites, skin.VisualPrefab) = (library.GetByPrefix<Sprite>(skin.Name), library.Templates.GetValueOrDefault(skin.Name + TemplateSuffix));
        var isAnyDrawn = skins.Exists(static skin => skin.TerrainSprites.Count > 0);
        foreach (var skin in skins.Where(skin => isAnyDrawn && skin.Name != MapSkinData.Common && skin.TerrainSprites.Count == 0))
            _warnings.Add(skin.CreateError(
                "water",
                $"the skin is not drawn yet; '{MapSkinData.Common}' stands in for it. "
                + $"To draw it, describe it in tools/art/Battle/Field/Skin.cs, then run: dotnet run -c Release --project tools/art -- skins {skin}").Message);
    }

    private void AssignMaps()
    {
        foreach (var map in game.MapDataset)
            (map.VisualPrefab, map.Ground) = (library.Templates.GetValueOrDefault("Battlefield"), library.Find<Sprite>("ground_" + map.Name));
        var grounds = game.MapDataset.Where(static map => map.Ground != null).ToArray();
        foreach (var map in game.MapDataset.Where(map => map.Ground == null && grounds.Length > 0))
        {
            // Prefers a map with the same layout because its image shows the right roads.
            var other = grounds.FirstOrDefault(other => other.Layout == map.Layout) ?? grounds[0];
            map.Ground = other.Ground;
            _warnings.Add(map.CreateError(
                "layout",
                $"its ground is not drawn yet; that of '{other}' stands in for it. "
                + $"To draw it, run: dotnet run -c Release --project tools/art -- maps {map}").Message);
        }
    }

    private void AssignCardFrames()
    {
        var unknown = library.Find<Sprite>(PlaceholderSprite);
        foreach (var card in game.CardDataset)
        {
            card.Frame = library.Find<Sprite>("card_" + card.Key);
            card.InactiveFrame = library.Find<Sprite>($"card_{card.Key}_locked");
            if (unknown == null || card.Exclude || card is not BuildingCardData || card is { Frame: not null, InactiveFrame: not null })
                continue;
            _warnings.Add($"art/cards.json: the image 'card_{card.Key}' or its '_locked' version is missing; '{PlaceholderSprite}' stands in for it.");
            card.Frame ??= unknown;
            card.InactiveFrame ??= unknown;
        }
    }
}
