using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Makes the canvas group on the same object pulse.</summary>
public sealed class AlphaGroup : Element
{
    private CanvasGroup _canvasGroup = null!;

    /// <summary>The opacity between pulses.</summary>
    public float BaseValue { get; set; } = 1;

    /// <summary>The opacity that is added at the peak of a pulse.</summary>
    public float Amplitude { get; set; } = 0.5f;

    /// <summary>Twice the number of pulses per second.</summary>
    public float Frequency { get; set; } = 1;

    protected override void OnCreated() => _canvasGroup = Require<CanvasGroup>();

    protected override void OnFrame() =>
        _canvasGroup.Alpha = BaseValue + (float)Math.Max(0, Amplitude * Math.Sin(Host.StepTime * Math.PI * Frequency));
}
