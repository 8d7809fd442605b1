using System.Text.RegularExpressions;
using Engine.Content;
using Taloran.Art;
using Taloran.Art.Battle;
using Taloran.Art.Battle.Field;
using Taloran.Art.Interface;

// Generates the images in content/art and the game's icon: all of them, or only the given ones, as in "troops",
// "troops archer" or "interface". "look castle 120" shows the battle sprites whose names contain "castle", at 120 pixels
// per world unit. "scene three_roads" shows a battle on that map, and "scene three_roads frost" shows it with another
// skin. "look" and "scene" only write to artifacts/pictures.
try
{
    Run(args);
    return 0;
}
// Content is loaded on first use, so an error in it can be wrapped in other exceptions.
catch (Exception error) when (FindUserError(error) is { } mistake)
{
    Console.Error.WriteLine(mistake.Message);
    return 1;
}

static Exception? FindUserError(Exception? error) =>
    error is null or ContentException or RegexParseException || error.GetType() == typeof(ArgumentException) ? error : FindUserError(error.InnerException);

static void Run(string[] args)
{
    var (maps, skins) = (Map.All.Select(static map => map.Name), Skin.All.Select(static skin => skin.Name));
    if (args is ["look" or "scene"])
        throw new ArgumentException($"Say what to show: '{args[0]} {(args[0] == "look" ? "archer" : "three_roads")}'.");
    if (args is ["look" or "scene", _, _, var extra, ..])
        throw new ArgumentException($"Unexpected argument '{extra}'.");
    if (args is ["look", var pattern, .. var size])
    {
        var unit = BattleModel.Unit;
        if (size.Length > 0 && (!int.TryParse(size[0], out unit) || unit is < 8 or > 1000))
            throw new ArgumentException($"'{size[0]}' is not a number of pixels from 8 to 1000.");
        Gallery.Show(pattern, unit);
        return;
    }

    if (args is ["scene", var map, ..])
    {
        Scene.Show(Names.Require([map], maps)[0], Names.Require(args[2..], skins).FirstOrDefault());
        return;
    }

    var parts = new Dictionary<string, Action<string[]>>
    {
        // Each part and the method that generates it. Without names of items, the method generates the whole part.
        ["interface"] = InterfaceArt.Generate,
        ["troops"] = TroopArt.Generate,
        ["buildings"] = names => GenerateAll(names, BuildingArt.Generate),
        ["field"] = names => GenerateAll(names, FieldArt.Generate),
        ["skins"] = names => SkinArt.Generate(Names.Require(names, skins)),
        ["maps"] = names => MapArt.Generate(Names.Require(names, maps)),
        ["shadows"] = names => GenerateAll(names, ShadowArt.Generate),
    };

    if (args.Length == 0)
        foreach (var generate in parts.Values)
            generate([]);
    else
        parts[Names.Require(args[..1], [.. parts.Keys, "look", "scene"])[0]](args[1..]);
}

static void GenerateAll(string[] names, Action generate)
{
    if (names.Length > 0)
        throw new ArgumentException($"These images can only be generated together. Leave out '{names[0]}'.");
    generate();
}
