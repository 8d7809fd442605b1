namespace Taloran.Backend;

/// <summary>Goes on evenly from the machine's time at its start. Players who move the machine's clock later move no chest with it.</summary>
internal sealed class SteadyClock : TimeProvider
{
    private readonly DateTimeOffset _start = DateTimeOffset.UtcNow;
    private readonly long _startStamp = System.GetTimestamp();

    public override DateTimeOffset GetUtcNow() => _start + System.GetElapsedTime(_startStamp);
}
