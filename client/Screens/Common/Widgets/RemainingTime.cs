using Engine.Interface;
using Engine.Scenes;
using Qel;
using Taloran.Client.App;

namespace Taloran.Client.Views.Common;

/// <summary>Lets the text beside it tell how long it is until a time: "3h 12m".</summary>
public sealed class RemainingTime : Component
{
    private Text _label = null!;
    private long _shownSeconds = -1;

    /// <summary>The last of all times for what never comes.</summary>
    public DateTime Until { get; set; }

    protected override void OnCreated() => _label = Require<Text>();

    protected override void OnFrame()
    {
        var remaining = Until - AppDateTime.UtcNow;
        if (remaining < TimeSpan.Zero)
            remaining = TimeSpan.Zero;
        var seconds = (long)Math.Ceiling(remaining.TotalSeconds);
        if (seconds == _shownSeconds)
            return;
        _shownSeconds = seconds;
        _label.Content = Until == DateTime.MaxValue ? "" : TimeUtils.FormatTimeSpanShorter(remaining);
    }
}
