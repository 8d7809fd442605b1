using System.Globalization;

namespace NQuenda.Protos;

public sealed partial class Msg
{
    /// <summary>
    /// The id of the previous attempt if there was no response to it in time, otherwise 0. It lets servers return the earlier
    /// response instead of running the request again. Only set when the same message object is sent again. A new message with the
    /// same contents is a new request: a player may want another opponent.
    /// </summary>
    public ulong Repeats
    {
        get => ulong.TryParse(Reply, NumberStyles.None, CultureInfo.InvariantCulture, out var first) ? first : 0;
        set => Reply = value == 0 ? "" : value.ToString(CultureInfo.InvariantCulture);
    }
}
