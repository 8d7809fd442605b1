using System.Globalization;

namespace NQuenda.Protos;

public sealed partial class Msg
{
    /// <summary>
    /// The id of the request that this one repeats after a timeout, or 0. Servers can then return the earlier response instead of
    /// running the request again.
    /// </summary>
    public ulong Repeats
    {
        get => ulong.TryParse(Reply, NumberStyles.None, CultureInfo.InvariantCulture, out var first) ? first : 0;
        set => Reply = value == 0 ? "" : value.ToString(CultureInfo.InvariantCulture);
    }
}
