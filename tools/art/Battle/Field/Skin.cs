using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;
using Taloran.Art.Interface.Drawing;
using Taloran.Shared.Game.Data;
using static Taloran.Art.Battle.Rendering.Palette;
using Materials = Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Field;

/// <summary>The colours and plants of all maps that share a look. The default values are those of a green meadow.</summary>
public sealed record Skin(string Name)
{
    public static readonly Skin[] All =
    [
        new("fords") { River = true },
        new("roads")
        {
            Grass = ["#DCC763", "#D0B850", "#E9D97E"],
            Rim = "#F4E9A0",
            Tuft = "#A98F35",
            Sand = ["#FBF0CF", "#D9B878"],
            Road = ["#F1E7D2", "#CDBB9B", "#A08E6E"],
            Cobbles = true,
            Petals = ["#E8502A", "#FFFFFF", "#E8502A", "#F7B52C"],
            Terrain = ["#E9C58C", "#A9764A", "#F3DDAE"],
            MaterialOverrides = new MaterialOverrides
            {
                [Wall] = Paint.Of("#EFC07E", "#B0713F", "#FFE4B0"),
                [DarkWall] = Paint.Of("#D79C5C", "#955C32", "#F2C88C"),
                [DarkStone] = Paint.Of("#A97B52", "#74502F", "#CDA274"),
                [Leaf] = Paint.Of("#86A83A", "#52752A", "#B9D465"),
                [Needle] = Paint.Of("#4F8A4A", "#2B5C3A", "#7FB267"),
            },
            TallPlants = [() => Nature.BuildCypress(1), () => Nature.BuildCypress(.85f), () => Nature.BuildTree(0, .95f, false), () => Nature.BuildHaystack(0, 1)],
            LowPlants = [() => Nature.BuildBush(40, .9f), () => Nature.BuildRock(70, .9f), () => Nature.BuildHaystack(40, .62f)],
            WoodsHaze = "#C2B25A",
        },
        new("brambles")
        {
            Grass = ["#B3A6D6", "#A598CB", "#C1B6E0"],
            Rim = "#DCD2EE",
            Tuft = "#7F70A8",
            Sand = ["#F6E3E6", "#C7A3B8"],
            Road = ["#F0D8CF", "#CDA8AC", "#98768A"],
            Petals = ["#FF8FC4", "#FFFFFF", "#D65BB0", "#FFD1EA"],
            Terrain = ["#C3B4CF", "#7C6A90", "#DCCFE2"],
            MaterialOverrides = new MaterialOverrides
            {
                [Wall] = Paint.Of("#CBBBD6", "#84729B", "#EEE4F4"),
                [DarkWall] = Paint.Of("#A896BC", "#6A5880", "#CFC0DD"),
                [DarkStone] = Paint.Of("#78698C", "#4C4062", "#9C8DB0"),
                [Leaf] = Paint.Of("#B86FC0", "#74408E", "#E6A6E4"),
                [Needle] = Paint.Of("#5F6FB0", "#3C4580", "#92A2DA"),
                [Materials.Grass] = Paint.Of("#6E8F6A", "#466348", "#9CBB90"),
            },
            TallPlants = [() => Nature.BuildTree(0, 1.05f, false), () => Nature.BuildTree(130, .95f, false), () => Nature.BuildFir(1.05f)],
            LowPlants = [() => Nature.BuildBramble(0, 1.1f), () => Nature.BuildBramble(130, 1), () => Nature.BuildBramble(70, .85f), () => Nature.BuildRock(70, .9f)],
            WoodsHaze = "#6C5E9C",
        },
        new("autumn")
        {
            Grass = ["#C4843F", "#B47434", "#D39A50"],
            Rim = "#E9BD73",
            Tuft = "#8A4F22",
            Sand = ["#EBD0A0", "#A87B4C"],
            Road = ["#DDB98C", "#A67C50", "#7B5632"],
            Petals = ["#F2A13A", "#E8642A", "#FFD24A", "#B8401F"],
            Bloom = Blossoms.Leaf,
            Terrain = ["#BFA48C", "#77604E", "#DCC6AE"],
            MaterialOverrides = new MaterialOverrides
            {
                [Wall] = Paint.Of("#B9A48E", "#735F52", "#DDCCB8"),
                [DarkWall] = Paint.Of("#94806E", "#5B493E", "#B9A692"),
                [DarkStone] = Paint.Of("#6E5D52", "#463931", "#918073"),
                [Leaf] = Paint.Of("#F08A2C", "#B24A1C", "#FFC45C"),
                [Needle] = Paint.Of("#F2BC3C", "#B97A20", "#FFE27E"),
                [Materials.Grass] = Paint.Of("#C4843F", "#8A4F22", "#E9BD73"),
            },
            TallPlants = [() => Nature.BuildTree(0, 1.05f, false), () => Nature.BuildTree(130, .95f, false), () => Nature.BuildFir(1.1f), () => Nature.BuildTree(60, 1.1f, true)],
            LowPlants = [() => Nature.BuildPumpkins(0, 1), () => Nature.BuildPumpkins(140, .8f), () => Nature.BuildRock(70, .9f)],
            WoodsHaze = "#A86634",
        },
        new("frost")
        {
            Grass = ["#EAF2F9", "#D5E3F0", "#FBFDFF"],
            Rim = "#FFFFFF",
            Tuft = "#A9BFD6",
            Sand = ["#F4FAFF", "#9FC3DC"],
            Road = ["#BCC6D8", "#97A5BE", "#73839F"],
            Petals = ["#FFFFFF", "#CFE4F5", "#FFFFFF", "#B9D4EC"],
            Terrain = ["#A9BACF", "#62748F", "#CEDBE8"],
            Frozen = true,
            Bloom = Blossoms.Crystal,
            MaterialOverrides = new MaterialOverrides
            {
                Cover = Paint.Of("#F4F9FF", "#BFD3E8", "#FFFFFF"),
                [Wall] = Paint.Of("#AFC0D6", "#66799A", "#D8E4F1"),
                [DarkWall] = Paint.Of("#8A9DB9", "#53668A", "#B4C5DA"),
                [DarkStone] = Paint.Of("#647696", "#414F6E", "#8B9DB9"),
                [Stone] = Paint.Of("#8FA0B8", "#5D6E8C", "#BBCADB"),
                [Leaf] = Paint.Of("#6E9C9A", "#3F6C78", "#9FC6C2"),
                [Needle] = Paint.Of("#3F7F7C", "#24525F", "#6BA7A0"),
            },
            TallPlants = [() => Nature.BuildFir(1.15f), () => Nature.BuildFir(.95f), () => Nature.BuildFir(1.3f)],
            LowPlants = [() => Nature.BuildRock(70, 1), () => Nature.BuildRock(10, .8f), () => Nature.BuildBush(40, .8f)],
            WoodsHaze = "#7F9CBC",
        },
    ];

    /// <summary>The skin whose sprites the game uses wherever another skin has none.</summary>
    public static readonly Skin Common = All.Single(static skin => skin.Name == MapSkinData.Common);

    /// <summary>The ground, and its darker and lighter patches.</summary>
    public Tone[] Grass { get; init; } = ["#8CBF4D", "#7FB345", "#9ACB5A"];

    /// <summary>The light edge of the land above the beach.</summary>
    public Tone Rim { get; init; } = "#A9D766";

    /// <summary>The colour of tufts of grass, and of the shade beside roads and water.</summary>
    public Tone Tuft { get; init; } = "#5E8E31";

    /// <summary>Dry and wet sand.</summary>
    public Tone[] Sand { get; init; } = ["#F3E2AE", "#D9B878"];

    /// <summary>The colours of a road, from its middle outwards.</summary>
    public Tone[] Road { get; init; } = ["#E2C68C", "#C9A467", "#A8813F"];

    public Tone[] Petals { get; init; } = ["#FFFFFF", "#FFE36B", "#FF9FB2", "#B99BFF"];

    /// <summary>The rim of a terrain, the front of the rim, and the stones inside.</summary>
    public Tone[] Terrain { get; init; } = ["#DAD3C6", "#8D867B", "#E4D3A2"];

    /// <summary>Materials that replace the usual ones of trees, rocks and castles.</summary>
    public MaterialOverrides MaterialOverrides { get; init; } = [];

    public Func<Model>[] TallPlants { get; init; } =
        [() => Nature.BuildTree(0, 1.05f, false), () => Nature.BuildTree(130, .95f, true), () => Nature.BuildFir(1.1f), () => Nature.BuildFir(.9f)];

    public Func<Model>[] LowPlants { get; init; } = [() => Nature.BuildBush(40, 1), () => Nature.BuildBush(160, .85f), () => Nature.BuildRock(70, .9f)];

    /// <summary>The tint of the forest beside the battlefield. It keeps the battlefield the brightest area.</summary>
    public Tone WoodsHaze { get; init; } = "#4C8A55";

    /// <summary>Whether a river crosses the middle of the map. Other maps have ponds where there is room.</summary>
    public bool River { get; init; }

    /// <summary>Whether ponds are frozen.</summary>
    public bool Frozen { get; init; }

    /// <summary>Whether roads are paved.</summary>
    public bool Cobbles { get; init; }

    /// <summary>Draws a flower, or whatever this skin has instead, on the ground at the origin.</summary>
    public Action<Painter, Tone, Tone> Bloom { get; init; } = Blossoms.Flower;

    /// <summary>The colour of the sea, which the game also shows around the map.</summary>
    public Tone Water { get; } = ReadWater(Name);

    private static Tone ReadWater(string name)
    {
        var water = GameContent.Library.Get<MapSkinData>(name).Water;
        return new Tone(Byte(water.R), Byte(water.G), Byte(water.B));

        static byte Byte(float share) => (byte)MathF.Round(share * 255);
    }
}
