using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The flags by country code, ignoring case. All unknown codes get the same flag.</summary>
public sealed class FlagDataset(IEnumerable<FlagData> flags)
    : Dataset<string, FlagData>(
        flags,
        static flag => flag.CountryCode,
        flags.Single(static flag => flag.CountryCode == UnknownCode),
        StringComparer.OrdinalIgnoreCase)
{
    internal const string UnknownCode = "xx";
}
