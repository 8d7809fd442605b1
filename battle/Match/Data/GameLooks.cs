using Engine.Animation;
using Engine.Content;
using Engine.Graphics;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// Gives the data of battles the pictures and templates that show it. They are found by their names and not referenced,
/// as battles also run where nothing that shows them is loaded.
/// </summary>
internal sealed class GameLooks(GameData game, ContentLibrary library)
{
    /// <summary>What the names of templates end with that show others.</summary>
    public const string Ending = "Presentation";

    /// <summary>
    /// Appended to a building's template name to find its blueprint.
    /// </summary>
    private const string BlueprintEnding = "Blueprint";
    private const string UnknownPicture = "card_unknown";

    /// <summary>
    /// Find returns this list itself, so a second call on the same instance adds to the earlier
    /// result.
    /// </summary>
    private readonly List<string> _gaps = [];

    /// <summary>Whether a library has what shows battles.</summary>
    public static bool AreIn(ContentLibrary library) => library.Templates.ContainsKey("PresentationWorld");

    /// <returns>What is still to be drawn, each with its place and what stands in for it.</returns>
    public IReadOnlyList<string> Find()
    {
        // Must come before CompareAttacks, which reads the VisualPrefab that is assigned here.
        FindEntities();
        if (AreIn(library))
        {
            CompareLevels();
            CompareAttacks();
        }
        FindSkins();
        FindMaps();
        FindCards();
        return _gaps;
    }

    private void FindEntities()
    {
        foreach (var entity in game.EntityDataset)
        {
            // A missing template leaves null and is not reported in this step.
            entity.VisualPrefab = library.Templates.GetValueOrDefault(entity.Prefab + Ending);
            if (entity is BuildingData building)
                building.Blueprint = library.Templates.GetValueOrDefault(entity.Prefab + BlueprintEnding);
        }
    }

    private void CompareLevels()
    {
        foreach (var card in game.CardDataset.OfType<CollectorCardData>())
        {
            // Counts the pictures from 1 up to the first missing number: with 1, 2 and 4 present,
            // drawn is 2. If maxLevel is 5, that is reported. A collector without any picture is
            // not reported.
            var (mine, drawn) = (card.CollectorData, 0);
            while (library.Find<Sprite>($"{card.Key}_home_left_{drawn + 1}") != null)
                drawn++;
            if (drawn > 0 && drawn < mine.MaxLevel)
                _gaps.Add(mine.Refuse("maxLevel", $"only {drawn} of its {mine.MaxLevel} levels are drawn; the last picture stands in for the others.").Message);
        }
    }

    private void CompareAttacks()
    {
        foreach (var troop in game.EntityDataset.Troops)
        {
            // Requires a VisualPrefab for each troop. Only the first attack clip is compared, and
            // a troop without one is skipped. The tolerance absorbs rounding: 0.8 s against 0.8005
            // s passes, 0.8 s against 0.81 s is reported.
            var attack = troop.VisualPrefab!.Assets.OfType<Clip>().FirstOrDefault(static clip => clip.Name.Contains("_attack_"));
            if (attack != null && MathF.Abs(attack.Length - troop.BaseAttributes.AttackingDuration) > 0.001f)
                _gaps.Add(troop.Refuse("baseAttributes.attackingDuration", $"the attack is {attack.Length} s long in the pictures '{attack.Name}'.").Message);
        }
    }

    private void FindSkins()
    {
        // A list, because the skins are gone through several times. All of them get their sprites
        // before the check below, which looks at the whole list.
        var skins = library.All<MapSkinData>().ToList();
        foreach (var skin in skins)
            (skin.Sprites, skin.VisualPrefab) = (library.Family<Sprite>(skin.Name), library.Templates.GetValueOrDefault(skin.Name + Ending));
        foreach (var skin in skins.Where(skin => skin.Name != MapSkinData.Common && skin.TerrainSprites.Count == 0 && skins.Exists(static drawn => drawn.TerrainSprites.Count > 0)))
            _gaps.Add(skin.Refuse("water", $"the skin is not drawn yet; the look of '{MapSkinData.Common}' stands in for it. To draw it, describe it in tools/art/Battle/Field/Skin.cs, then: dotnet run -c Release --project tools/art -- skins {skin}").Message);
    }

    private void FindMaps()
    {
        // All maps share one template and differ in their ground sprite.
        foreach (var map in game.MapDataset)
            (map.VisualPrefab, map.Ground) = (library.Templates.GetValueOrDefault("Battlefield"), library.Find<Sprite>("ground_" + map.Name));
        var grounds = game.MapDataset.Where(static map => map.Ground != null).ToArray();
        // Without any ground there is nothing to borrow, so the maps keep null and no message is
        // added.
        foreach (var map in game.MapDataset.Where(map => map.Ground == null && grounds.Length > 0))
        {
            // With the same layout at least its roads are right.
            var other = grounds.FirstOrDefault(other => other.Layout == map.Layout) ?? grounds[0];
            map.Ground = other.Ground;
            _gaps.Add(map.Refuse("layout", $"its ground is not drawn yet; that of '{other}' stands in for it. To draw it: dotnet run -c Release --project tools/art -- maps {map}").Message);
        }
    }

    private void FindCards()
    {
        var unknown = library.Find<Sprite>(UnknownPicture);
        foreach (var card in game.CardDataset)
        {
            card.Frame = library.Find<Sprite>("card_" + card.Key);
            card.InactiveFrame = library.Find<Sprite>($"card_{card.Key}_locked");
            if (unknown == null || card.Exclude || card is not BuildingCardData || card is { Frame: not null, InactiveFrame: not null })
                continue;
            _gaps.Add($"art/cards.json: there is no picture 'card_{card.Key}' or none of it '_locked'; '{UnknownPicture}' stands in for it.");
            // Fills only what is missing: a card with a normal picture but no locked one keeps the
            // normal one.
            card.Frame ??= unknown;
            card.InactiveFrame ??= unknown;
        }
    }
}
