namespace Orvalis.Platform.Clans;

/// <summary>Switches clans on.</summary>
/// <param name="Initialized">Hears once the player is known to the clans, or why not.</param>
public sealed record ClansOptions(Action<IClansCenter?, ClanError?>? Initialized = null);
