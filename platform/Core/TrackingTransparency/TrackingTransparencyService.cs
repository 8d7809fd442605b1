using Engine.Loop;
using Engine.Phone;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform;

/// <summary>Requests an advertising ID from the phone once, in the background. Having one means consent to tracking.</summary>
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
        // An error counts as having no ID, because subscribers must not wait forever.
        var id = await threading.Dispatch(() => getAdId.Ask(null), ThreadType.Background);
        if (!string.IsNullOrWhiteSpace(id))
            AdvertisementId = id;
        Status = string.IsNullOrWhiteSpace(id) ? TrackingTransparencyStatus.Denied : TrackingTransparencyStatus.Granted;
        Interlocked.Exchange(ref _subscribers, null).Raise(Status);
    }
}
