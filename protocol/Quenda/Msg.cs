using System.Globalization;

namespace NQuenda.Protos;

public sealed partial class Msg
{
    /// <summary>
    /// If this repeats a request that got no response in time, the id of that request, otherwise 0. Servers can then return the
    /// earlier response instead of running the request again. Clients only set this when they send the same message object again. A
    /// new message with the same contents is a new request.
    /// </summary>
    public ulong Repeats
    {
        get => ulong.TryParse(Reply, NumberStyles.None, CultureInfo.InvariantCulture, out var first) ? first : 0;
        set => Reply = value == 0 ? "" : value.ToString(CultureInfo.InvariantCulture);
    }
}
