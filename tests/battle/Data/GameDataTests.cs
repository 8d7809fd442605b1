/*
 * Checks how content texts become GameData, including references, defaults, old key names, errors
 * and warnings. The texts are split into constants that tests recombine, and Load parses the
 * common set together with one version of the troop. ContentLibrary.Parse already rejects invalid
 * entries, and GameData.Of then gives the datasets and warnings for the parsed library. Tests of a
 * failure start from valid texts and change one thing, so the message can be tied to one rule.
 */
using Engine.Content;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Battle.Tests.Data;

public sealed class GameDataTests
{
    /// <summary>
    /// Kept out of Game so that each test can pass its own version. Tests edit it by string
    /// replacement, so a changed key or number here needs the same change in the texts they search
    /// for.
    /// </summary>
    private const string Troop = """
        { "type": "TroopData", "Archer": {
          "prefab": "ArcherTroop", "entityClass": "Ranged", "features": ["Ranged", "Weak"],
          "baseAttributes": {
            "speed": 1.2, "maxHealth": 115, "attackingRange": 3.4, "attackingDamage": 7, "attackingDuration": 1.3, "fieldOfView": 4.6,
            "damageModifiers": [{ "key": "Infantry", "modifier": 1.2 }], "projectileData": "Arrow" } } }
        """;

    /// <summary>
    /// The data that every game must have. The templates of the player and the referee are missing, so tests have to add them.
    /// </summary>
    internal static readonly string[] Matches =
    [
        """{ "type": "PlayerData", "Human": { "prefab": "Player" }, "Bot": { "prefab": "Player" } }""",
        """
        { "type": "RefereeData", "Referee": { "prefab": "Referee", "rules": {
          "duration": 180, "resources": [{ "type": "Gold", "amount": 100 }], "tierUpgrade": { "cost": { "type": "Gold", "amount": 100 }, "duration": 10 },
          "resourceGeneration": [{ "resource": { "type": "Gold", "amount": 4 }, "duration": 1 }] } } }
        """,
        """{ "type": "MatchData", "Any": { "referee": "Referee", "player": "Human", "bot": "Bot" } }""",
        """{ "type": "MatchDataset", "Matches": { "practiceMatch": "Any", "singleMatch": "Any", "multiplayerMatch": "Any" } }""",
    ];

    /// <summary>
    /// Holds everything but the troop, so it needs a text that defines Archer, which the barrack
    /// spawns. It adds the Player and Referee templates that Matches lacks. It has no
    /// PresentationWorld, and without that template a missing presentation template is not an
    /// error.
    /// </summary>
    private static readonly string[] Game =
    [
        """{ "type": "ProjectileData", "Arrow": { "prefab": "Arrow", "speed": 9, "timeToLive": 2, "maxDistance": 7 } }""",
        """
        { "type": "BarrackData", "ArcherBarrack": {
          "prefab": "ArcherBarrack", "cost": { "type": "Gold", "amount": 60 }, "spawnEntity": "Archer", "spawnAmount": 4, "spawnDuration": 1, "baseAttributes": { "maxHealth": 350, "fieldOfView": 3 } } }
        """,
        """{ "type": "Clip", "archer_home_attack_000": { "length": 2 } }""",
        """{ "type": "EntityData", "Income": { "prefab": "Income" } }""",
        .. Matches,
        """
        <Templates>
          <Template name="ArcherTroop"><TroopEntity /></Template>
          <Template name="ArcherTroopPresentation"><TroopEntity /><Skeleton clip="archer_home_attack_000" /></Template>
          <Template name="Arrow"><ProjectileEntity /></Template>
          <Template name="ArcherBarrack"><BarrackEntity /></Template>
          <Template name="Income"><ResourceGeneratorEntity /></Template>
          <Template name="Player"><PlayerEntity /></Template>
          <Template name="Referee"><RefereeEntity /></Template>
        </Templates>
        """,
    ];

    [Fact]
    public void Loading_game_data_resolves_references_and_fills_in_defaults()
    {
        var library = Load(Troop);
        var data = GameData.Of(library);

        var archer = data.EntityDataset.Troops.Single();
        var barrack = Assert.IsType<BarrackData>(data.EntityDataset.Find("ArcherBarrack"));
        // The name in spawnEntity resolves to the very object in the dataset and not to a copy.
        Assert.Same(archer, barrack.SpawnEntity);
        // The barrack's own text lists no features; it takes those of the troop it spawns.
        Assert.Equal([Feature.Ranged, Feature.Weak], barrack.Features);
        Assert.Same(data.EntityDataset.Find("Arrow"), archer.BaseAttributes.ProjectileData);
        // Scaled whole numbers drop their fraction: 115 * 1.1 = 126.5 gives 126, and 7 * 1.1 = 7.7
        // gives 7.
        Assert.Equal((126, 7), (archer.BaseAttributes.Multiply(1.1f).MaxHealth, archer.BaseAttributes.Multiply(1.1f).AttackingDamage));
        // The text names only the prefab ArcherTroop; the visual one is the template with
        // Presentation appended to that name.
        Assert.Equal("ArcherTroopPresentation", archer.VisualPrefab?.Name);
        // A second call for the same library returns the same object, so entries from both calls
        // can be compared by reference.
        Assert.Same(data, GameData.Of(library));
        Assert.True(data.EntityDataset.Generic.Single().Prefab!.Has<ResourceGeneratorEntity>());

        var rules = data.MatchDataset.PracticeMatch.Rules;
        // The referee text sets none of timeout, fog of war and spawn cap, so these are the
        // defaults: both switches on and a cap that is never reached in practice.
        Assert.True(rules.Timeout && rules.FogOfWar);
        Assert.Equal(int.MaxValue, rules.SpawnCap);
        Assert.Equal(new ResourceGeneration(new Resource(ResourceType.Gold, 4), 1), rules.ResourceGeneration.Single());
    }

    [Fact]
    public void Former_key_names_still_work_in_content_files()
    {
        // The value 1.3 is given under the former key attackingSpeed and must arrive in
        // AttackingDuration.
        var troop = Load(Troop.Replace("attackingDuration", "attackingSpeed")).All<TroopData>().Single();
        // The first castle uses the former key nodes and the second wallNodes, and both end up in
        // WallNodes. The first also lacks wallNormalizedOffset and takes 0.01 from
        // normalizedOffset instead, while the second keeps its own 0.02.
        var layout = ContentLibrary.Parse(
            [
                """
                { "type": "MapLayoutData", "Old": {
                  "symmetric": false, "slots": [[0, 0]],
                  "nodes": [{ "id": "a", "normalizedPosition": [0, -0.4], "initialTeam": "Home" }, { "id": "b", "normalizedPosition": [0, 0.4], "initialTeam": "Visitor" }], "edges": [{ "fromId": "a", "toId": "b", "weight": 2 }],
                  "castles": [
                    { "team": "Home", "node": "a", "nodes": ["a"], "normalizedOffset": [0.01, 0] },
                    { "team": "Visitor", "node": "b", "wallNodes": ["b"], "normalizedOffset": [-0.01, 0], "wallNormalizedOffset": [0.02, 0] }] } }
                """,
            ],
            typeof(GameData).Assembly).All<MapLayoutData>().Single();

        Assert.Equal(1.3f, troop.BaseAttributes.AttackingDuration);
        Assert.Equal(
            ["a 0.01 0.01", "b -0.01 0.02"],
            layout.Castles.Select(static castle => FormattableString.Invariant($"{castle.WallNodes.Single()} {castle.NormalizedOffset.X} {castle.WallNormalizedOffset.X}")));
    }

    /// <summary>
    /// Where a rule links two values, the key reported may not be the one edited. A fieldOfView of
    /// 3 is below the range 3.4 and is reported for attackingRange; a trigger time of 1.4 exceeds
    /// the duration 1.3 and is reported for attackingDuration. The last two rows refer to an entry
    /// and a template of the wrong kind.
    /// </summary>
    [Theory]
    [InlineData("\"maxHealth\": 115", "\"maxHealth\": 0", "baseAttributes.maxHealth")]
    [InlineData("\"speed\": 1.2", "\"speed\": 0", "baseAttributes.speed")]
    [InlineData("\"fieldOfView\": 4.6", "\"fieldOfView\": 3", "baseAttributes.attackingRange")]
    [InlineData("\"attackingDuration\": 1.3,", "", "baseAttributes.attackingDuration")]
    [InlineData("\"attackingDuration\": 1.3,", "\"attackingDuration\": 1.3, \"attackingTriggerTime\": 1.4,", "baseAttributes.attackingDuration")]
    [InlineData("\"projectileData\": \"Arrow\"", "\"projectileData\": \"Archer\"", "baseAttributes.projectileData")]
    [InlineData("\"prefab\": \"ArcherTroop\"", "\"prefab\": \"ArcherBarrack\"", "prefab")]
    public void Error_for_invalid_troop_data_names_the_troop_and_the_key(string valid, string invalid, string key)
    {
        // Parsing alone must fail here, as Load never calls GameData.Of.
        var error = Assert.Throws<ContentException>(() => Load(Troop.Replace(valid, invalid)));

        Assert.Contains($"'Archer', key '{key}': ", error.Message);
    }

    /// <summary>
    /// The first row gives a second troop the template of Archer. The second adds
    /// PresentationWorld, which makes presentation templates compulsory, and the barrack has none.
    /// </summary>
    [Theory]
    [InlineData("""{ "type": "TroopData", "Double": { "prefab": "ArcherTroop", "entityClass": "Ranged", "baseAttributes": { "speed": 1, "maxHealth": 1, "attackingDamage": 1, "attackingRange": 1, "attackingDuration": 1.3, "fieldOfView": 2 } } }""", "'Double', key 'prefab': 'ArcherTroop' already belongs to 'Archer'")]
    [InlineData("""<Template name="PresentationWorld" />""", "'ArcherBarrack', key 'prefab': there is no template 'ArcherBarrackPresentation'")]
    public void Game_data_is_rejected_if_entities_share_a_template_or_lack_one(string added, string problem)
    {
        var error = Assert.Throws<ContentException>(() => GameData.Of(ContentLibrary.Parse([.. Game, Troop, added], typeof(GameData).Assembly)));

        Assert.Contains(problem, error.Message);
    }

    [Fact]
    public void Attack_duration_that_differs_from_the_animation_causes_a_warning()
    {
        // PresentationWorld is present, so the presentation templates that Game lacks are supplied
        // to avoid an error. The skeleton of ArcherTroopPresentation names a clip of length 2,
        // while the troop's attack lasts 1.3, and that difference is what remains to report.
        var data = GameData.Of(ContentLibrary.Parse([.. Game, Troop, """
            <Templates>
              <Template name="PresentationWorld" />
              <Template name="ArcherBarrackPresentation"><SpriteRenderer /></Template>
              <Template name="ArrowPresentation" />
              <Template name="IncomePresentation" />
              <Template name="PlayerPresentation" />
              <Template name="RefereePresentation" />
            </Templates>
            """], typeof(GameData).Assembly));

        // Assert.Single also proves that nothing else in these texts causes a warning.
        Assert.Contains(
            "'Archer', key 'baseAttributes.attackingDuration': the animation 'archer_home_attack_000' is 2 s long.",
            Assert.Single(data.Warnings));
    }

    /// <summary>
    /// Only parses; a caller that needs datasets passes the result on to GameData.Of.
    /// </summary>
    private static ContentLibrary Load(string troop) => ContentLibrary.Parse([.. Game, troop], typeof(GameData).Assembly);
}
