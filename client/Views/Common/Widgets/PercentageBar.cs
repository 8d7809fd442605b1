using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;

namespace Taloran.Client.Views.Common;

/// <summary>A bar that shows how much of something the player has collected.</summary>
public class PercentageBar : Element
{
    private const float FillTime = 0.4f;

    [Authored]
    private SceneObject _amountPanel = null!;

    [Authored]
    private Text _amountText = null!;

    [Authored]
    private Image _amountFill = null!;

    [Authored(Optional = true)]
    private Image? _amountFillMax;

    [Authored(Optional = true)]
    private Image? _amountFillComplete;

    private bool _seen;

    /// <param name="isLevelMax">Whether there is nothing left to collect.</param>
    public void Setup(int currVal, int fullVal, bool isLevelMax)
    {
        var ratio = isLevelMax ? 1 : currVal == 0 ? 0 : (float)currVal / fullVal;
        Fill(Math.Clamp(ratio, 0, 1));
        if (_amountFillComplete != null)
            _amountFillComplete.Object.ActiveSelf = ratio >= 1;
        if (_amountFillMax != null)
            _amountFillMax.Object.ActiveSelf = isLevelMax;
        SetupAmountText(isLevelMax ? "MAX" : $"{StringUtils.GetSpacedString(currVal)}/{StringUtils.GetSpacedString(fullVal)}");
    }

    public void SetVisible(bool visible) => _amountPanel.ActiveSelf = visible;

    public void SetupAmountTextColor(Color color) => _amountText.Color = color;

    public void SetupAmountText(string text) => _amountText.Content = text;

    public void SetAmountTextVisible(bool visible) => _amountText.Object.ActiveSelf = visible;

    protected override void OnStarted() => _seen = true;

    private void Fill(float ratio)
    {
        Host.Tweens.Stop(_amountFill);
        if (_seen)
            _amountFill.TweenFill(ratio, FillTime).With(Ease.CubicOut);
        else
            _amountFill.FillAmount = ratio;
    }
}
