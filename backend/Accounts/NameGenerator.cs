namespace Taloran.Backend.Accounts;

/// <summary>Generates names and countries. The same random seed always gives the same result.</summary>
public static class NameGenerator
{
    /// <summary>The countries that have a flag.</summary>
    public static readonly string[] Locales =
    [
        "nl", "eg", "mx", "dk", "ie", "th", "nz", "se", "it", "es", "ru", "id", "sg", "au", "vn", "br", "ca", "cn", "de", "fr", "gb", "in", "jp", "kr",
        "pl", "pt", "tr", "us",
    ];

    private static readonly string[] First =
    [
        "Amber", "Ash", "Bold", "Bramble", "Brave", "Copper", "Dawn", "Dusk", "Elder", "Fern", "Flint", "Frost", "Gale", "Gold", "Grim", "Hazel",
        "Iron", "Ivy", "Lone", "Lucky", "Merry", "Mist", "Moss", "Night", "Oak", "Old", "Quick", "Raven", "Red", "River", "Salt", "Silver",
        "Sly", "Storm", "Stout", "Sun", "Swift", "Thorn", "Wild", "Winter",
    ];

    private static readonly string[] Second =
    [
        "Archer", "Badger", "Baron", "Bear", "Boar", "Duke", "Falcon", "Finch", "Fox", "Guard", "Hare", "Hawk", "Heron", "Keeper", "Knight", "Lady",
        "Lance", "Lynx", "Mason", "Otter", "Owl", "Page", "Pike", "Queen", "Rider", "Rook", "Scout", "Smith", "Squire", "Stag", "Tinker", "Ward",
        "Warden", "Wolf", "Wren",
    ];

    public static string CreateName(Random random)
    {
        var name = First[random.Next(First.Length)] + Second[random.Next(Second.Length)];
        return random.Next(3) == 0 ? name + random.Next(2, 99) : name;
    }

    public static string CreateLocale(Random random) => Locales[random.Next(Locales.Length)];
}
