using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Lets the group beside it light up again and again.</summary>
public sealed class AlphaGroup : Element
{
    private CanvasGroup _canvasGroup = null!;

    /// <summary>The opacity in between.</summary>
    public float BaseValue { get; set; } = 1;

    /// <summary>How much is added at the most.</summary>
    public float Amplitude { get; set; } = 0.5f;

    /// <summary>Half the number of times in a second.</summary>
    public float Frequency { get; set; } = 1;

    protected override void OnCreated() => _canvasGroup = Require<CanvasGroup>();

    protected override void OnFrame() =>
        _canvasGroup.Alpha = BaseValue + (float)Math.Max(0, Amplitude * Math.Sin(Host.StepTime * Math.PI * Frequency));
}
