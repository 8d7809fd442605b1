using System.Globalization;

namespace NQuenda.Protos;

public sealed partial class Msg
{
    /// <summary>
    /// Idempotent retry: the id of the previous attempt if there was no response to it in time, otherwise 0. Servers then send the
    /// response to the first attempt, and do nothing twice. Only the same message can repeat itself. If players request the
    /// same thing again, such as another opponent, it must happen again.
    /// </summary>
    public ulong Repeats
    {
        get => ulong.TryParse(Reply, NumberStyles.None, CultureInfo.InvariantCulture, out var first) ? first : 0;
        set => Reply = value == 0 ? "" : value.ToString(CultureInfo.InvariantCulture);
    }
}
