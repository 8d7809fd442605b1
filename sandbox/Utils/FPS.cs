using System.Globalization;
using Engine.Content;
using Engine.Interface;

namespace Taloran.Sample.Utils;

/// <summary>Shows the number of frames per second, averaged over half a second.</summary>
public sealed class FPS : Element
{
    private const float Period = 0.5f;

    [Authored]
    private Text _label = null!;

    [Authored(Optional = true)]
    private int _targetFps = 60;

    private float _remainingTime;
    private float _sum;
    private int _count;

    protected override void OnCreated() => Host.Application.FrameRate = _targetFps;

    protected override void OnFrame()
    {
        // Avoids a division by zero if the clock has not moved yet.
        if (Host.RealFrameTime <= 0)
            return;
        _remainingTime -= Host.RealFrameTime;
        _sum += 1 / Host.RealFrameTime;
        _count++;
        if (_remainingTime > 0)
            return;
        _label.Content = (_sum / _count).ToString("F1", CultureInfo.InvariantCulture);
        (_sum, _count, _remainingTime) = (0, 0, Period);
    }
}
