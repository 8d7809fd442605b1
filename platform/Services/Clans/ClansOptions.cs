namespace Orvalis.Platform.Clans;

/// <summary>Options for clans.</summary>
/// <param name="Initialized">Called when the clan service knows the player, or with the error if that failed.</param>
public sealed record ClansOptions(Action<IClansCenter?, ClanError?>? Initialized = null);
