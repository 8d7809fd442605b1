using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Shows a percentage on a slider, which must be on the same object or a descendant.</summary>
public sealed class SimpleProgressBar : Element
{
    private Slider _slider = null!;

    /// <param name="percentage">From 0 to 100.</param>
    public void SetPercentage(float percentage) => _slider.Value = percentage / 100;

    protected override void OnCreated() => _slider = Object.GetBelow<Slider>(includeInactive: true)!;
}
