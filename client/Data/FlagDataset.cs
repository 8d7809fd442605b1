using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The flags of players' countries by their codes, in whatever letter case; one of its own stands for all others.</summary>
public sealed class FlagDataset(IEnumerable<FlagData> flags)
    : Dataset<string, FlagData>(flags, static flag => flag.CountryCode, flags.Single(static flag => flag.CountryCode == UnknownCode), StringComparer.OrdinalIgnoreCase)
{
    internal const string UnknownCode = "xx";
}
