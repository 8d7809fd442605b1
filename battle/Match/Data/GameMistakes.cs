/*
 * Cross-checks cards, entities, maps, match rules and templates, and describes each conflict as a
 * ContentException that is returned, not thrown. Find chains the checks into one sequence. The
 * constructor of GameData takes the first element and throws it, so the order of the checks
 * decides which mistake is reported. The checks only read the data. Those for presentations also
 * depend on whether the library contains any.
 */
using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Behaviours;

namespace Taloran.Shared.Game.Data;

/// <summary>Validates the battle data as a whole: finds values that are valid on their own but do not fit together.</summary>
internal sealed class GameMistakes(GameData game, ContentLibrary library)
{
    /// <summary>
    /// Troops and buildings. Other entities, such as groups or referees, may share a template.
    /// </summary>
    private IEnumerable<EntityData> DeckEntities => game.EntityDataset.Where(static entity => entity is TroopData or BuildingData);

    /// <summary>
    /// Concat is lazy: once a caller has taken the first mistake, the remaining results are not
    /// enumerated.
    /// </summary>
    public IEnumerable<ContentException> Find() =>
        FindCastles()
            .Concat(FindSharedTemplates())
            .Concat(FindUselessCollectors())
            .Concat(FindUnbuildable())
            .Concat(FindTowersOutside())
            .Concat(FindIncompleteExplosions())
            .Concat(FindMissingPresentations());

    private IEnumerable<ContentException> FindCastles()
    {
        // Exactly one castle may have 'exclude' set to false, as all normal decks use it. With
        // three such castles, the second and third are reported. If all castles are excluded, only
        // the first is reported. A lookup returns an empty sequence for an absent key, so both
        // cases can be read directly.
        var castles = game.CardDataset.OfType<CastleCardData>().ToLookup(static card => card.Exclude);
        return castles[false].Any()
            ? castles[false].Skip(1).Select(second => second.CreateError("exclude", $"must be true: all players have the castle '{game.CardDataset.CastleCard}'."))
            : castles[true].Take(1).Select(static castle => castle.CreateError("exclude", "is true for all castles, but players need one."));
    }

    /// <summary>
    /// Yields one error per shared template, on its last user and naming the first: if A, B and C
    /// share one, C is reported against A. Entities without a template are left out.
    /// </summary>
    private IEnumerable<ContentException> FindSharedTemplates() => DeckEntities
        .GroupBy(static entity => entity.Prefab)
        .Where(static same => same.Key != null && same.Count() > 1)
        .Select(static shared => shared.Last().CreateError("prefab", $"'{shared.Key}' already belongs to '{shared.First()}'; each entity needs its own template."));

    private IEnumerable<ContentException> FindUselessCollectors()
    {
        // Gathers the resource types of all nodes on all maps. If there are none, the check is
        // off, since every collector would fail it.
        var resources = game.MapDataset.SelectMany(static map => map.Layout.Nodes).SelectMany(static node => node.Resources).ToHashSet();
        return game.EntityDataset.OfType<CollectorData>().Where(collector => resources.Count > 0 && !resources.Contains(collector.CollectionResource.Type))
            .Select(static idle => idle.CreateError("collectionResource.type", $"no terrain of any map has {idle.CollectionResource.Type}."));
    }

    /// <summary>Finds costs in resources that no team ever gets, and barracks that train more troops than a team may have.</summary>
    private IEnumerable<ContentException> FindUnbuildable()
    {
        // An array, because the rules are gone through again for the spawn cap.
        var rules = game.MatchDataset.Select(static match => match.Rules).ToArray();
        // Starts with what the rules give at the outset or as income. The loop below then repeats
        // until no collector adds a new type, as Add returns true only for those. If the rules
        // give A, one collector turns A into B and another B into C, the result is A, B and C,
        // whatever the order of the collectors.
        var obtainable = rules.SelectMany(static rules => rules.Resources.Concat(rules.ResourceGeneration.Select(static income => income.Resource)))
            .Where(static resource => !resource.Empty).Select(static resource => resource.Type).ToHashSet();
        // Adds what collectors gather, but only if players can get the resource that the collector costs.
        while (game.EntityDataset.OfType<CollectorData>()
            .Any(collector => obtainable.Contains(collector.Cost.Type) && obtainable.Add(collector.CollectionResource.Type)))
        {
        }
        // Uses the finished set, so a price in a resource that only collectors provide is
        // accepted. Empty prices are free and are skipped.
        var prices = game.EntityDataset.SelectMany(ListPrices);
        foreach (var (data, key, price) in prices.Where(price => !price.Price.Empty && !obtainable.Contains(price.Price.Type)))
            yield return data.CreateError($"{key}.type", $"players never get {price.Type}: no match rules or collectors provide any.");
        // Compares with the most generous match: with caps of 10 and 20, a barrack that trains 15
        // passes and one that trains 25 is reported.
        foreach (var barrack in game.EntityDataset.OfType<BarrackData>().Where(barrack => barrack.SpawnAmount > rules.Max(static rules => rules.SpawnCap)))
            yield return barrack.CreateError("spawnAmount", $"{barrack.SpawnAmount} is more troops than a team may have ('spawnCap').");
    }

    /// <summary>
    /// Lists each price with its path in the data, to which the error adds '.type'. Data without a
    /// price yields an empty list.
    /// </summary>
    private static IEnumerable<(DataAsset Data, string Key, Resource Price)> ListPrices(EntityData data) => data switch
    {
        CollectorData collector => [(collector, "cost", collector.Cost), (collector, "upgradeCost", collector.UpgradeCost)],
        BuildingData building => [(building, "cost", building.Cost)],
        RefereeData referee => [(referee, "rules.tierUpgrade.cost", referee.Rules.TierUpgrade.Cost)],
        _ => [],
    };

    /// <summary>
    /// Pairs each tower with each distinct terrain, so a terrain used by several maps is reported
    /// once per tower. The offset must be set, as Value throws on null. An offset exactly as long
    /// as the radius is allowed.
    /// </summary>
    private IEnumerable<ContentException> FindTowersOutside() =>
        from tower in game.EntityDataset.OfType<TowerData>()
        from terrain in game.MapDataset.Select(static map => map.Terrain).Distinct()
        where tower.StaticOffset!.Value.Length() > terrain.ConquestRadius
        select tower.CreateError(
            "terrainOffset",
            $"leads out of '{terrain}', whose conquest radius is {terrain.ConquestRadius}; its values are fractions of the battlefield's size.");

    private IEnumerable<ContentException> FindIncompleteExplosions()
    {
        // First the templates: one with the behaviour must be the template of some troop.
        var explosive = library.Templates.Values.Where(static template => template.Has<FinalExplosionBehaviour>());
        foreach (var unused in FindUnused(explosive, game.EntityDataset.Troops.Select(static troop => troop.Prefab?.Name)))
            yield return unused;
        foreach (var troop in game.EntityDataset.Troops)
        {
            // A troop without a template counts as not exploding.
            var (explodes, attributes) = (troop.Prefab?.Has<FinalExplosionBehaviour>() == true, troop.BaseAttributes);
            // The comparisons with 0 bind tighter than !=, so this demands that all three agree. A
            // behaviour with radius 2 and damage 0 is an error, as is damage without the
            // behaviour; no behaviour with both at 0 is fine.
            if (explodes != attributes.ExplosionRadius > 0 || explodes != attributes.ExplosionDamage > 0)
                yield return troop.CreateError(
                    "baseAttributes.explosionRadius",
                    $"'explosionRadius' and 'explosionDamage' go with a FinalExplosionBehaviour in '{troop.Prefab}': none of these works without the others.");
        }
    }

    /// <summary>
    /// Finds entities without a presentation template, which would otherwise only be noticed in battle, and unused presentation
    /// templates.
    /// </summary>
    private IEnumerable<ContentException> FindMissingPresentations()
    {
        // Groups are not displayed, only the troops in them.
        foreach (var entity in DeckEntities.Union(game.EntityDataset)
            .Where(entity => GameVisuals.ExistIn(library) && entity.Prefab?.Has<DynamicGroupEntity>() == false))
        {
            // The filter above also drops entities without a template, because null == false is
            // false.
            if (!library.Templates.ContainsKey(entity.Prefab + GameVisuals.TemplateSuffix))
                yield return entity.CreateError("prefab", $"there is no template '{entity.Prefab}{GameVisuals.TemplateSuffix}' that shows it.");
        }
        // The reverse check: each presentation template must belong to an entity or a map skin.
        // Without presentation templates this finds nothing.
        var presentations = library.Templates.Values.Where(static template => template.Name.EndsWith(GameVisuals.TemplateSuffix, StringComparison.Ordinal));
        var displayed = game.EntityDataset.Select(static entity => entity.Prefab?.Name).Concat(library.All<MapSkinData>().Select(static skin => skin.Name));
        foreach (var unused in FindUnused(presentations, displayed.Select(static name => name + GameVisuals.TemplateSuffix)))
            yield return unused;
    }

    /// <summary>Finds templates that nothing looks up by name, probably because of a typo.</summary>
    private static IEnumerable<ContentException> FindUnused(IEnumerable<Template> templates, IEnumerable<string?> names)
    {
        // OfType drops the nulls that come from entities without a template.
        var expected = names.OfType<string>().ToHashSet();
        // Abstract templates are exempt. The expected names also serve to suggest a spelling.
        return templates.Where(template => !template.IsAbstract && !expected.Contains(template.Name))
            .Select(unused => unused.CreateError("nothing in battles has this name" + Spelling.Suggest(unused.Name, expected)));
    }
}
