using Engine.Animation;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The types of chests, by the ids that the servers use. The piggy bank is one of them.</summary>
public sealed class ChestDataset(IEnumerable<ChestData> chests) : Dataset<string, ChestData>(chests, static chest => chest.ChestId);

/// <summary>The name, images and animations of a type of chest.</summary>
public class ChestData : DataAsset
{
    public string ChestId => Name;

    public required string ChestName { get; init; }

    /// <summary>The closed chest.</summary>
    public required Sprite Picture { get; init; }

    /// <summary>The chest without its lid.</summary>
    public Sprite? Box { get; init; }

    public Sprite? Lid { get; init; }

    /// <summary>The open lid, which is drawn behind the contents.</summary>
    public Sprite? OpenLid { get; init; }

    // The same images with finer lines, for chests that are shown at twice the size.
    public required Sprite LargePicture { get; init; }

    public required Sprite LargeBox { get; init; }

    public required Sprite LargeOpenLid { get; init; }

    public required Clip IdleAnimation { get; init; }

    public required Clip ShakeAnimation { get; init; }

    public required Clip OpenAnimation { get; init; }

    /// <summary>Creates a placeholder for a type of chest that this version of the game does not have.</summary>
    internal ChestData CreateFallback(string type) => new()
    {
        Name = type,
        ChestName = NameChest(type),
        Picture = Picture,
        Box = Box,
        Lid = Lid,
        OpenLid = OpenLid,
        LargePicture = LargePicture,
        LargeBox = LargeBox,
        LargeOpenLid = LargeOpenLid,
        IdleAnimation = IdleAnimation,
        ShakeAnimation = ShakeAnimation,
        OpenAnimation = OpenAnimation,
    };

    private static string NameChest(string type) => $"{ToDisplayName(type)} Chest";

    /// <summary>Images are named after the chest. If they do not exist yet, the chest looks like the tutorial chest.</summary>
    protected override string? GetDefaultReference(string key) => key switch
    {
        "chestName" => NameChest(Name),
        "picture" => $"chest_{Name}|chest_tutorial",
        "box" => $"chest_{Name}_box|chest_tutorial_box",
        "lid" => $"chest_{Name}_lid|chest_tutorial_lid",
        "openLid" => $"chest_{Name}_open|chest_tutorial_open",
        "largePicture" => $"large_chest_{Name}|large_chest_tutorial",
        "largeBox" => $"large_chest_{Name}_box|large_chest_tutorial_box",
        "largeOpenLid" => $"large_chest_{Name}_open|large_chest_tutorial_open",
        "idleAnimation" => "ChestAtRest",
        "shakeAnimation" => "ChestShaking",
        "openAnimation" => "ChestOpening",
        _ => null,
    };
}

/// <summary>The piggy bank, with animations for what falls into it.</summary>
public sealed class PiggyBankData : ChestData
{
    public required Clip ReceiveCommonAnimation { get; init; }

    public required Clip ReceiveRareAnimation { get; init; }

    public required Clip ReceiveEpicAnimation { get; init; }

    /// <summary>Shown when nothing more fits into the piggy bank.</summary>
    public required Clip DissolveEpicAnimation { get; init; }
}
