using System.Globalization;

namespace NQuenda.Protos;

public sealed partial class Msg
{
    /// <summary>
    /// Idempotent retry: the number of the request that this one repeats because no answer came in time, or 0. Servers give
    /// a repeat the answer to its first try and do nothing twice. Only the very message that is sent again repeats itself:
    /// a player who asks for the same once more, as for an opponent, wants it done once more.
    /// </summary>
    public ulong Repeats
    {
        get => ulong.TryParse(Reply, NumberStyles.None, CultureInfo.InvariantCulture, out var first) ? first : 0;
        set => Reply = value == 0 ? "" : value.ToString(CultureInfo.InvariantCulture);
    }
}
