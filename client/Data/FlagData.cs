using Engine.Content;
using Engine.Graphics;

namespace Taloran.Client.Data;

/// <summary>A country that players can come from, with its flag.</summary>
public sealed class FlagData : DataAsset
{
    public enum Continent
    {
        Europe = 0,
        AfricaMiddleEastAndIndia = 1,
        LatinAmericaAndTheCaribbean = 2,
        AsiaPacific = 3,
        UnitedStatesCanadaAndPuertoRico = 4,
        Other = 5,
    }

    public string CountryCode => Name;

    public required string CountryName { get; init; }

    public Continent FlagContinent { get; init; } = Continent.Other;

    public required Sprite Sprite { get; init; }

    protected override string? GetDefaultReference(string key) => key == "sprite" ? $"flag_{Name}" : null;

    /// <summary>Returns the display name of a continent, or an empty string for undefined values.</summary>
    public static string ContinentName(Continent continent) => continent switch
    {
        Continent.Europe => "Europe",
        Continent.AfricaMiddleEastAndIndia => "Africa Middle East and India",
        Continent.LatinAmericaAndTheCaribbean => "Latin America and the Caribbean",
        Continent.AsiaPacific => "Asia Pacific",
        Continent.UnitedStatesCanadaAndPuertoRico => "United States, Canada and Puerto Rico",
        Continent.Other => "Other",
        _ => "",
    };
}

public static class FlagDataExtensions
{
    public static IEnumerable<FlagData> OfContinent(this IEnumerable<FlagData> items, FlagData.Continent continent) =>
        items.Where(flag => flag.FlagContinent == continent);
}
