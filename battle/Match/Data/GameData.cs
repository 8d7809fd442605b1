using Engine.Animation;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Simulation.Behaviours;

namespace Taloran.Shared.Game.Data;

/// <summary>All authored data that battles are made of.</summary>
public sealed class GameData
{
    private const string VisualEnding = "Presentation";
    private const string BlueprintEnding = "Blueprint";

    private const string UnknownPicture = "card_unknown";

    private readonly ContentLibrary _library;
    private readonly List<string> _gaps = [];

    public GameData(ContentLibrary library)
    {
        _library = library;
        EntityDataset = new EntityDataset(library.All<EntityData>());
        CardDataset = new CardDataset(library.All<CardData>());
        if (CardDataset.OfType<CastleCardData>().Where(static card => !card.Exclude).ElementAtOrDefault(1) is { } second)
            throw second.Refuse("exclude", $"must be true: all players have the castle '{CardDataset.CastleCard}'.");
        MapDataset = new MapDataset(library.All<MapData>());
        MatchDataset = library.All<MatchDataset>().Single();
        foreach (var shared in Built.GroupBy(static entity => entity.Prefab).Where(static same => same.Key != null && same.Count() > 1))
            throw shared.Last().Refuse("prefab", $"'{shared.Key}' belongs to '{shared.First()}' already; each needs a template of its own.");
        var resources = MapDataset.SelectMany(static map => map.Layout.Nodes).SelectMany(static node => node.Resources).ToHashSet();
        if (resources.Count > 0 && EntityDataset.OfType<CollectorData>().FirstOrDefault(mine => !resources.Contains(mine.CollectionResource.Type)) is { } idle)
            throw idle.Refuse("collectionResource.type", $"no terrain of any map has {idle.CollectionResource.Type}.");
        RequireUse(library.Templates.Values.Where(static template => template.Has<FinalExplosionBehaviour>()), EntityDataset.Troops.Select(static troop => troop.Prefab?.Name));
        foreach (var troop in EntityDataset.Troops)
        {
            var (explodes, attributes) = (troop.Prefab?.Has<FinalExplosionBehaviour>() == true, troop.BaseAttributes);
            if (explodes != attributes.ExplosionRadius > 0 || explodes != attributes.ExplosionDamage > 0)
                throw troop.Refuse("baseAttributes.explosionRadius", $"'explosionRadius' and 'explosionDamage' go with a FinalExplosionBehaviour in '{troop.Prefab}': none does anything without the others.");
        }
        // Looked up by name and not referenced: battles also run where nothing that shows them is loaded.
        foreach (var entity in EntityDataset)
        {
            entity.VisualPrefab = library.Templates.GetValueOrDefault(entity.Prefab?.Name + VisualEnding);
            if (entity is BuildingData building)
                building.Blueprint = library.Templates.GetValueOrDefault(entity.Prefab?.Name + BlueprintEnding);
        }
        foreach (var map in MapDataset)
            (map.VisualPrefab, map.Ground) = (library.Templates.GetValueOrDefault("Battlefield"), library.Find<Sprite>("ground_" + map.Name));
        if (library.Templates.ContainsKey("PresentationWorld"))
            CheckLooks();
        var skins = library.All<MapSkinData>().ToList();
        foreach (var skin in skins)
            (skin.Sprites, skin.VisualPrefab) = (library.Family<Sprite>(skin.Name), library.Templates.GetValueOrDefault(skin.Name + VisualEnding));
        RequireUse(
            library.Templates.Values.Where(static template => template.Name.EndsWith(VisualEnding, StringComparison.Ordinal)),
            EntityDataset.Select(static entity => entity.Prefab?.Name + VisualEnding).Concat(skins.Select(static skin => skin.Name + VisualEnding)));
        foreach (var skin in skins.Where(skin => skin.Name != MapSkinData.Common && skin.TerrainSprites.Count == 0 && skins.Exists(static drawn => drawn.TerrainSprites.Count > 0)))
            _gaps.Add(skin.Refuse("water", $"the skin is not drawn yet; the look of '{MapSkinData.Common}' stands in for it. To draw it, describe it in tools/art/Battle/Field/Skin.cs, then: dotnet run -c Release --project tools/art -- skins {skin}").Message);
        var grounds = MapDataset.Where(static map => map.Ground != null).ToArray();
        foreach (var map in MapDataset.Where(map => map.Ground == null && grounds.Length > 0))
        {
            // With the same layout at least its roads are right.
            var other = grounds.FirstOrDefault(other => other.Layout == map.Layout) ?? grounds[0];
            map.Ground = other.Ground;
            _gaps.Add(map.Refuse("layout", $"its ground is not drawn yet; that of '{other}' stands in for it. To draw it: dotnet run -c Release --project tools/art -- maps {map}").Message);
        }
        var unknown = library.Find<Sprite>(UnknownPicture);
        foreach (var card in CardDataset)
        {
            card.Frame = library.Find<Sprite>("card_" + card.Key);
            card.InactiveFrame = library.Find<Sprite>($"card_{card.Key}_locked");
            if (unknown == null || card.Exclude || card is not BuildingCardData || card is { Frame: not null, InactiveFrame: not null })
                continue;
            _gaps.Add($"art/cards.json: there is no picture 'card_{card.Key}' or none of it '_locked'; '{UnknownPicture}' stands in for it.");
            card.Frame ??= unknown;
            card.InactiveFrame ??= unknown;
        }
    }

    /// <summary>What is still to be drawn or played, each with its place and what stands in for it.</summary>
    public IEnumerable<string> Gaps => _library.Gaps.Concat(_gaps);

    /// <summary>The simulated world, empty.</summary>
    public Template SimulationPrefab => _library.Template("SimulationWorld");

    /// <summary>The world that shows a battle, empty.</summary>
    public Template PresentationPrefab => _library.Template("PresentationWorld");

    /// <summary>The clock that the players of a battle on a server follow.</summary>
    public Template NetworkClockPrefab => _library.Template("NetworkClock");

    public EntityDataset EntityDataset { get; }

    public CardDataset CardDataset { get; }

    public MapDataset MapDataset { get; }

    public MatchDataset MatchDataset { get; }

    /// <summary>The entities that decks bring into battle.</summary>
    private IEnumerable<EntityData> Built => EntityDataset.Where(static entity => entity is TroopData or BuildingData);

    /// <summary>Refuses a template that is found by its name, and has one that nobody looks for.</summary>
    private static void RequireUse(IEnumerable<Template> templates, IEnumerable<string?> names)
    {
        var wanted = names.OfType<string>().ToHashSet();
        if (templates.FirstOrDefault(template => !template.IsAbstract && !wanted.Contains(template.Name)) is { } unused)
            throw unused.Refuse("nothing in battles has this name" + Spelling.Guess(unused.Name, wanted));
    }

    /// <summary>Refuses what would be missing only once players see it.</summary>
    private void CheckLooks()
    {
        // Groups are only seen by the troops in them.
        foreach (var entity in Built.Union(EntityDataset).Where(static entity => entity.Prefab?.Has<DynamicGroupEntity>() == false))
        {
            if (entity.VisualPrefab == null)
                throw entity.Refuse("prefab", $"there is no template '{entity.Prefab}{VisualEnding}' that shows it.");
        }
        foreach (var card in CardDataset.OfType<CollectorCardData>())
        {
            var (mine, drawn) = (card.CollectorData, 0);
            while (_library.Find<Sprite>($"{card.Key}_home_left_{drawn + 1}") != null)
                drawn++;
            if (drawn > 0 && drawn < mine.MaxLevel)
                _gaps.Add(mine.Refuse("maxLevel", $"only {drawn} of its {mine.MaxLevel} levels are drawn; the last picture stands in for the others.").Message);
        }
        foreach (var troop in EntityDataset.Troops)
        {
            var attack = troop.VisualPrefab!.Assets.OfType<Clip>().FirstOrDefault(static clip => clip.Name.Contains("_attack_"));
            if (attack != null && MathF.Abs(attack.Length - troop.BaseAttributes.AttackingDuration) > 0.001f)
                _gaps.Add(troop.Refuse("baseAttributes.attackingDuration", $"the attack is {attack.Length} s long in the pictures '{attack.Name}'.").Message);
        }
    }
}
