namespace Orvalis.Platform.Clans;

/// <summary>Builds the description of a clan that a player creates or changes.</summary>
public sealed class ClanBuilder(string name)
{
    private Clan _clan = new(name);

    public ClanBuilder WithRegion(string region) => With(_clan with { Region = region });

    public ClanBuilder WithDescription(string description) => With(_clan with { Description = description });

    public ClanBuilder WithMetadata(IReadOnlyDictionary<string, string> metadata) => With(_clan with { Metadata = metadata });

    public ClanBuilder WithPrivacySettings(PrivacySettings privacySettings) => With(_clan with { PrivacySettings = privacySettings });

    /// <param name="identifier">The ID of the clan if it already exists.</param>
    public Clan Build(string? identifier = null) => _clan with { Id = identifier ?? $"{Guid.NewGuid()}" };

    private ClanBuilder With(Clan clan)
    {
        _clan = clan;
        return this;
    }
}
