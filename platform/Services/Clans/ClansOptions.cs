namespace Orvalis.Platform.Clans;

/// <param name="Initialized">Called when the player is registered with the clan service, or with the error if that failed.</param>
public sealed record ClansOptions(Action<IClansCenter?, ClanError?>? Initialized = null);
