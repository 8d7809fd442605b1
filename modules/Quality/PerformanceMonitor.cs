using System.Globalization;
using Engine.Scenes;

namespace Qel.Modules;

public static class Factory
{
    /// <param name="wrapper">The object whose life the monitor shares.</param>
    public static PerformanceMonitor CreatePerformanceMonitor(SceneObject wrapper) => wrapper.Add<PerformanceMonitor>();
}

/// <summary>Frame statistics of a part of the game, reported when that part ends.</summary>
public sealed class PerformanceMonitor : Component
{
    private const float Duration = 30, Window = 0.2f;

    private readonly List<float> _samples = new((int)(Duration / Window) + 1);
    private readonly SortedDictionary<int, int> _histogram = [];
    private string? _source;
    private float _elapsed;
    private float _windowLeft;
    private float _windowSum;
    private int _windowFrames;

    /// <param name="source">What is measured.</param>
    public void Start(string source)
    {
        if (!Analytics.IsEnabled)
            return;
        Enabled = true;
        _samples.Clear();
        _histogram.Clear();
        (_source, _elapsed, _windowLeft, _windowSum, _windowFrames) = (source, 0, 0, 0, 0);
    }

    /// <summary>Measures no more, and keeps what there is until <see cref="Finish"/>.</summary>
    public void Stop() => Enabled = false;

    /// <summary>Reports what was measured, if it was long enough to say something.</summary>
    /// <param name="interrupted">Whether the measured part ended early.</param>
    public void Finish(bool interrupted)
    {
        if (_source == null)
            return;
        if (_samples.Count > 1)
        {
            Report("Framerate", interrupted, new()
            {
                ["FPSAvg"] = _samples.Average(),
                ["FPSMin"] = _samples.Min(),
                ["FPSSamples"] = string.Join(';', _samples.Select(static sample => sample.ToString(CultureInfo.InvariantCulture))),
            });
        }
        if (_histogram.Count > 1)
        {
            Report("FramerateHistogram", interrupted, new()
            {
                ["FrameTimeMin"] = _histogram.Keys.First(),
                ["FrameTimeMax"] = _histogram.Keys.Last(),
                ["BucketSize"] = 1,
                ["Histogram"] = string.Join(',', _histogram.Select(static bucket => $"{bucket.Key}:{bucket.Value}")),
            });
        }
        _source = null;
    }

    protected override void OnFrame()
    {
        var time = Host.RealFrameTime;
        if (_source == null || _elapsed >= Duration || time <= 0)
            return;
        _elapsed += Host.FrameTime;
        var milliseconds = (int)Math.Round(time * 1000.0);
        _histogram[milliseconds] = _histogram.GetValueOrDefault(milliseconds) + 1;

        _windowLeft -= Host.FrameTime;
        _windowSum += 1 / time;
        _windowFrames++;
        if (_windowLeft > 0)
            return;
        _samples.Add(_windowSum / _windowFrames);
        (_windowLeft, _windowSum, _windowFrames) = (Window, 0, 0);
    }

    private void Report(string name, bool interrupted, Dictionary<string, object?> measured)
    {
        var specs = QualitySettings.GetDeviceSpecs();
        var parameters = new Dictionary<string, object?>
        {
            ["Source"] = _source,
            ["Interrupted"] = interrupted,
            ["FixedDeltaTime"] = Host.StepLength.ToString("F3", CultureInfo.InvariantCulture),
            ["DeviceModel"] = specs.Model,
            ["DeviceTier"] = specs.Tier,
            ["DeviceGraphicCard"] = specs.GraphicCardName,
        };
        foreach (var (key, value) in measured)
            parameters[key] = value;
        parameters["TargetFrameRate"] = Host.Application.FrameRate;
        parameters["Quality"] = Host.Display.Quality;
        Analytics.LogEvent(name, parameters);
    }
}
