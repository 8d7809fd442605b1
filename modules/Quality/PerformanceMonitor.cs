using System.Globalization;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>Measures a part of the game and passes on the result when that part ends.</summary>
public interface IPerformanceMonitor
{
    /// <param name="source">The part to measure. If a measurement of the same part was paused, it continues.</param>
    void Start(string source);

    /// <summary>Pauses the measurement. Call <see cref="Start"/> with the same source to continue it.</summary>
    void Stop();

    /// <param name="interrupted">Whether the measured part ended early.</param>
    void Finish(bool interrupted);
}

/// <summary>Receives the results of measurements. Results with fewer than two entries are not reported.</summary>
public interface IResultHandler<in T>
{
    void ProcessResult(string source, bool interrupted, T result);
}

/// <summary>Creates monitors that exist as long as the given object.</summary>
public static class Factory
{
    /// <param name="analytics">Receives the reports. Null stands for the game's own analytics, if they are enabled.</param>
    public static IPerformanceMonitor CreatePerformanceMonitor(SceneObject wrapper, IAnalytics? analytics = null) =>
        (IPerformanceMonitor)wrapper.Add(new PerformanceMonitor { Analytics = analytics });

    public static IPerformanceMonitor CreateFramerateMonitor(SceneObject wrapper, IAnalytics analytics) =>
        CreateFramerateMonitor(wrapper, new FrameReporter(wrapper, () => analytics));

    public static IPerformanceMonitor CreateFramerateMonitor(SceneObject wrapper, IResultHandler<IReadOnlyList<float>> handler) =>
        (IPerformanceMonitor)wrapper.Add(new FramerateMonitor(handler));

    public static IPerformanceMonitor CreateHistogramMonitor(SceneObject wrapper, IAnalytics analytics) =>
        CreateHistogramMonitor(wrapper, new FrameReporter(wrapper, () => analytics));

    public static IPerformanceMonitor CreateHistogramMonitor(SceneObject wrapper, IResultHandler<IReadOnlyDictionary<int, int>> handler) =>
        (IPerformanceMonitor)wrapper.Add(new HistogramMonitor(handler));
}

/// <summary>Measures the frame rate and frame times of a part of the game and reports them when that part ends.</summary>
public sealed class PerformanceMonitor : Component, IPerformanceMonitor
{
    private IPerformanceMonitor[] _monitors = [];

    internal IAnalytics? Analytics { get; init; }

    public void Start(string source)
    {
        if (Analytics == null && !Modules.Analytics.IsEnabled)
            return;
        foreach (var monitor in _monitors)
            monitor.Start(source);
    }

    public void Stop()
    {
        foreach (var monitor in _monitors)
            monitor.Stop();
    }

    public void Finish(bool interrupted)
    {
        foreach (var monitor in _monitors)
            monitor.Finish(interrupted);
    }

    protected override void OnCreated()
    {
        var reporter = new FrameReporter(Object, () => Analytics ?? Modules.Analytics.Current);
        _monitors = [Factory.CreateFramerateMonitor(Object, reporter), Factory.CreateHistogramMonitor(Object, reporter)];
    }
}

/// <summary>Measures a part of the game for a limited time after each <see cref="Start"/>.</summary>
internal abstract class FrameMonitor : Component, IPerformanceMonitor
{
    protected const float MaxDuration = 30;

    private string? _source;
    private float _elapsed;

    public void Start(string source)
    {
        Enabled = true;
        if (source != _source)
            Clear();
        (_source, _elapsed) = (source, 0);
    }

    public void Stop() => Enabled = false;

    public void Finish(bool interrupted)
    {
        if (_source != null)
            Report(_source, interrupted);
        _source = null;
    }

    protected override void OnFrame()
    {
        var time = Host.RealFrameTime + Host.SkippedTime;
        if (_source == null || _elapsed >= MaxDuration || time <= 0)
            return;
        _elapsed += Host.FrameTime;
        Measure(time);
    }

    protected abstract void Clear();

    /// <param name="time">How long the frame actually took, in seconds.</param>
    protected abstract void Measure(float time);

    protected abstract void Report(string source, bool interrupted);
}

/// <summary>Records the frame rate several times per second.</summary>
internal sealed class FramerateMonitor(IResultHandler<IReadOnlyList<float>> handler) : FrameMonitor
{
    private const float Window = 0.2f;

    private readonly List<float> _samples = new((int)(MaxDuration / Window) + 1);
    private float _windowTimeLeft;
    private float _windowSum;
    private int _windowFrames;

    protected override void Clear()
    {
        _samples.Clear();
        (_windowTimeLeft, _windowSum, _windowFrames) = (0, 0, 0);
    }

    protected override void Measure(float time)
    {
        _windowTimeLeft -= Host.FrameTime;
        _windowSum += 1 / time;
        _windowFrames++;
        if (_windowTimeLeft > 0)
            return;
        _samples.Add(_windowSum / _windowFrames);
        (_windowTimeLeft, _windowSum, _windowFrames) = (Window, 0, 0);
    }

    protected override void Report(string source, bool interrupted)
    {
        if (_samples.Count > 1)
            handler.ProcessResult(source, interrupted, _samples);
    }
}

/// <summary>Counts frames by their duration in milliseconds.</summary>
internal sealed class HistogramMonitor(IResultHandler<IReadOnlyDictionary<int, int>> handler) : FrameMonitor
{
    private readonly SortedDictionary<int, int> _histogram = [];

    protected override void Clear() => _histogram.Clear();

    protected override void Measure(float time)
    {
        var milliseconds = (int)Math.Round(time * 1000.0);
        _histogram[milliseconds] = _histogram.GetValueOrDefault(milliseconds) + 1;
    }

    protected override void Report(string source, bool interrupted)
    {
        if (_histogram.Count > 1)
            handler.ProcessResult(source, interrupted, _histogram);
    }
}

/// <summary>Reports measurements, together with data that may explain them.</summary>
internal sealed class FrameReporter(SceneObject wrapper, Func<IAnalytics> analytics)
    : IResultHandler<IReadOnlyList<float>>, IResultHandler<IReadOnlyDictionary<int, int>>
{
    public void ProcessResult(string source, bool interrupted, IReadOnlyList<float> result) => Report("Framerate", source, interrupted, new()
    {
        ["FPSAvg"] = result.Average(),
        ["FPSMin"] = result.Min(),
        ["FPSSamples"] = string.Join(';', result.Select(static sample => sample.ToString(CultureInfo.InvariantCulture))),
    });

    public void ProcessResult(string source, bool interrupted, IReadOnlyDictionary<int, int> result) => Report("FramerateHistogram", source, interrupted, new()
    {
        ["FrameTimeMin"] = result.Keys.First(),
        ["FrameTimeMax"] = result.Keys.Last(),
        ["BucketSize"] = 1,
        ["Histogram"] = string.Join(',', result.Select(static bucket => $"{bucket.Key}:{bucket.Value}")),
    });

    private void Report(string name, string source, bool interrupted, Dictionary<string, object?> measured)
    {
        var (host, specs) = (wrapper.Host, QualitySettings.GetDeviceSpecs());
        var parameters = new Dictionary<string, object?>
        {
            ["Source"] = source,
            ["Interrupted"] = interrupted,
            ["FixedDeltaTime"] = host.StepLength.ToString("F3", CultureInfo.InvariantCulture),
            ["DeviceModel"] = specs.Model,
            ["DeviceTier"] = specs.Tier,
            ["DeviceGraphicCard"] = specs.GraphicCardName,
        };
        foreach (var (key, value) in measured)
            parameters[key] = value;
        parameters["TargetFrameRate"] = host.Application.FrameRate;
        parameters["Quality"] = host.Display.Quality;
        analytics().LogEvent(name, parameters);
    }
}
