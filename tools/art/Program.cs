using Taloran.Art.Battle;
using Taloran.Art.Interface;

// Makes the pictures in content/art. Without arguments all of them, else only a part: "troops", "troops archer", "interface".
// "look castle 120" shows the things of the battle with such a name, 120 pixels to the unit, and "scene three_roads" a battle
// on that map, "scene three_roads frost" with another look; both write to artifacts/pictures only.
if (args is ["look", ..])
{
    Gallery.Show(args[1], args.Length > 2 ? int.Parse(args[2]) : Thing.Unit);
    return;
}

if (args is ["scene", ..])
{
    Scene.Show(args[1], args.ElementAtOrDefault(2));
    return;
}

var parts = new Dictionary<string, Action<string[]>>
{
    // One line for each part: its name and what makes it, given the names of what it shall make alone.
    ["interface"] = InterfaceArt.Make,
    ["troops"] = TroopArt.Make,
    ["buildings"] = BuildingArt.Make,
    ["field"] = FieldArt.Make,
    ["skins"] = SkinArt.Make,
    ["maps"] = MapArt.Make,
    ["shadows"] = ShadowArt.Make,
};

if (args.Length == 0)
    foreach (var make in parts.Values)
        make([]);
else if (parts.TryGetValue(args[0], out var make))
    make(args[1..]);
else
    throw new ArgumentException($"Unknown part {args[0]}; there are {string.Join(", ", parts.Keys)}.");
