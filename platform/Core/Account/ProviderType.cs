namespace Orvalis.Platform.Account;

public enum ProviderType
{
    GameCenter = 0,
    GooglePlayGames = 1,
    Facebook = 2,
    SignInWithApple = 3,
    DeviceId = 4,
    Dummy = 99,
    Test = 100,
}

/// <summary>Converts providers to and from the names that servers use.</summary>
public static class ProviderTypes
{
    private static readonly Dictionary<string, ProviderType> Names = All().ToDictionary(ToCanonicalString, StringComparer.OrdinalIgnoreCase);

    public static IReadOnlyList<ProviderType> All() => Enum.GetValues<ProviderType>();

    public static string ToCanonicalString(this ProviderType type) => type switch
    {
        ProviderType.GooglePlayGames => "googleplay",
        ProviderType.SignInWithApple => "appleid",
        ProviderType.Dummy => "dummyemail",
        _ => type.ToString().ToLowerInvariant(),
    };

    /// <summary>Returns the provider with the given name, or null. Also accepts the names of the enum values.</summary>
    public static ProviderType? From(string? name)
    {
        if (name == null)
            return null;
        if (Names.TryGetValue(name, out var type))
            return type;
        return !int.TryParse(name, out _) && Enum.TryParse(name, ignoreCase: true, out type) ? type : null;
    }
}
