using Engine.Loop;
using Engine.Phone;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform;

/// <summary>Asks the phone for an advertising id once, in the background: having one means consent to tracking.</summary>
internal sealed class TrackingTransparencyService : ITrackingTransparency
{
    private Action<TrackingTransparencyStatus>? _waiting;

    public TrackingTransparencyService(PlatformThreading threading, PhoneClasses phone) => Resolve(threading, phone).Detach();

    public event Action<TrackingTransparencyStatus> OnStatusResolved
    {
        add
        {
            if (Status == TrackingTransparencyStatus.Pending)
                _waiting += value;
            else
                value.Raise(Status);
        }
        remove => _waiting -= value;
    }

    public TrackingTransparencyStatus Status { get; private set; }

    public string AdvertisementId { get; private set; } = Guid.Empty.ToString();

    private async Task Resolve(PlatformThreading threading, PhoneClasses phone)
    {
        Func<string?> ask = () => phone.Call<string?>("com.orvalisgroup.platform.PlatformIdentification", "getAdId");
        // A phone that fails to answer has no id either; nobody may wait for it for ever.
        var id = await threading.Dispatch(() => ask.Ask(null), ThreadType.Background);
        if (!string.IsNullOrWhiteSpace(id))
            AdvertisementId = id;
        Status = string.IsNullOrWhiteSpace(id) ? TrackingTransparencyStatus.Denied : TrackingTransparencyStatus.Granted;
        Interlocked.Exchange(ref _waiting, null).Raise(Status);
    }
}
