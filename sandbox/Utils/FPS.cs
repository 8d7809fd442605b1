using System.Globalization;
using Engine.Content;
using Engine.Interface;

namespace Taloran.Sample.Utils;

/// <summary>Shows how many frames the game draws in a second, as the mean of half a second.</summary>
public sealed class FPS : Element
{
    private const float Period = 0.5f;

    [Authored]
    private Text _label = null!;

    private float _remainingTime;
    private float _sum;
    private int _count;

    protected override void OnFrame()
    {
        _remainingTime -= Host.RealFrameTime;
        _sum += 1 / Host.RealFrameTime;
        _count++;
        if (_remainingTime > 0)
            return;
        _label.Content = (_sum / _count).ToString("F1", CultureInfo.InvariantCulture);
        (_sum, _count, _remainingTime) = (0, 0, Period);
    }
}
