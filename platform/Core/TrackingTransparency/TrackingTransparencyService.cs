using Engine.Loop;
using Engine.Phone;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform;

/// <summary>Asks the phone for an advertising id once, in the background: having one means consent to tracking.</summary>
internal sealed class TrackingTransparencyService : ITrackingTransparency
{
    private Action<TrackingTransparencyStatus>? _subscribers;

    public TrackingTransparencyService(PlatformThreading threading, PhoneClasses phone) => Resolve(threading, phone).Detach();

    public event Action<TrackingTransparencyStatus> OnStatusResolved
    {
        add
        {
            if (Status == TrackingTransparencyStatus.Pending)
                _subscribers += value;
            else
                value.Raise(Status);
        }
        remove => _subscribers -= value;
    }

    public TrackingTransparencyStatus Status { get; private set; }

    public string AdvertisementId { get; private set; } = Guid.Empty.ToString();

    private async Task Resolve(PlatformThreading threading, PhoneClasses phone)
    {
        Func<string?> getAdId = () => phone.Call<string?>("com.orvalisgroup.platform.PlatformIdentification", "getAdId");
        // A phone that fails to answer has no id either; nobody may wait for it for ever.
        var id = await threading.Dispatch(() => getAdId.Ask(null), ThreadType.Background);
        if (!string.IsNullOrWhiteSpace(id))
            AdvertisementId = id;
        Status = string.IsNullOrWhiteSpace(id) ? TrackingTransparencyStatus.Denied : TrackingTransparencyStatus.Granted;
        Interlocked.Exchange(ref _subscribers, null).Raise(Status);
    }
}
