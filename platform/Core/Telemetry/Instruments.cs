namespace Orvalis.Platform.Telemetry;

/// <summary>Adds up; calls with the same tags in the same order count together.</summary>
public interface ICounter
{
    void Add(int i, params (string Key, string Value)[] tags);
}

/// <summary>Keeps the last value.</summary>
public interface IGauge
{
    void Set(int i, params (string Key, string Value)[] tags);
}

/// <summary>Counts values in buckets.</summary>
public interface IHistogram
{
    void Observe(double value, params (string Key, string Value)[] tags);
}
