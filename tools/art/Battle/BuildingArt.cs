/*
 * Lists the sprites of buildings, flags, coins and gold, and writes them to one atlas. An entry in
 * Models pairs a sprite name with a function that builds the geometry. That function runs when
 * BattleModel.Draw calls it, so filling the list builds nothing yet. Generate is the entry point:
 * it fingerprints the sources, asks the atlas whether it is current, and draws if it is not.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Generates the atlas of buildings and props. Buildings that turn have their own atlases, see <see cref="TroopArt"/>.</summary>
public static class BuildingArt
{
    /// <summary>
    /// Frames in one loop. The phase is wave / 6 and runs from 0 to 5/6. It stops short of 1
    /// because 1 is a full turn of the cloth's wave and would repeat frame 0.
    /// </summary>
    private const int Waves = 6, Turns = 8;

    private static readonly (string Name, float Front)[] Fronts = [("left", 232), ("right", 308)];

    /// <summary>
    /// The number of the damage stage ends up in the sprite name: NearlyDestroyed gives
    /// castle_*_right_2.
    /// </summary>
    public static IReadOnlyList<BattleModel> Models { get; } =
    [
        .. from troop in Actor.All.OfType<Troop>() from front in Fronts
            select new BattleModel($"{troop.Name}_barrack_*_{front.Name}", () => Barrack.Build(troop, front.Front)),
        .. from level in Enumerable.Range(1, MiningCamp.Levels) from front in Fronts
            select new BattleModel($"miningcamp_*_{front.Name}_{level}", () => MiningCamp.Build(level, front.Front)),
        .. from damage in Enum.GetValues<Damage>() select new BattleModel($"castle_*_right_{(int)damage}", () => Castle.Build(300, damage)),
        .. from damage in Enum.GetValues<Damage>() select new BattleModel($"castle_*_left_{(int)damage}", () => Castle.Build(240, damage)),
        .. from damage in Enum.GetValues<Damage>() select new BattleModel($"wall_*_right_{(int)damage}", () => CastleWall.Build(322, damage)),
        .. from damage in Enum.GetValues<Damage>() select new BattleModel($"wall_*_left_{(int)damage}", () => CastleWall.Build(240, damage)),
        new("watchtower_*", () => Watchtower.Build(300)),
        new("site", ConstructionSite.Build),
        .. from wave in Enumerable.Range(0, Waves) select new BattleModel($"flag_*_{wave}", () => Flag.BuildStanding((float)wave / Waves)),
        .. from wave in Enumerable.Range(0, Waves)
            select new BattleModel($"pennant_*_{wave}", () => Flag.BuildPennant((float)wave / Waves)) { CastsShadow = false },
        new("helmet_*", Props.BuildHelmet),
        .. from turn in Enumerable.Range(0, Turns) select new BattleModel($"coin_{turn}", () => Props.BuildCoin((float)turn / Turns)) { CastsShadow = false },
        .. from gold in Enumerable.Range(0, 3) select new BattleModel($"gold_{gold}", () => Nature.BuildGold(gold * 130)),
    ];

    public static void Generate()
    {
        var source = Fingerprint.Of("Battle/Shapes", "Battle/Rendering", "Battle/Figures", "Battle/Buildings", "Battle/Troops", "Battle/BuildingArt.cs");
        // SourceHash is set here so that it is in place before IsCurrent is read below.
        var atlas = new Atlas("buildings", BattleModel.Unit) { UsesPalette = true, SourceHash = source };
        if (!atlas.IsCurrent)
            atlas.Write(BattleModel.Draw(Models, Pen.Building));
    }
}
