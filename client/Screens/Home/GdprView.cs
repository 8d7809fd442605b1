using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Asks the player to agree to what the game stores about players.</summary>
public sealed class GdprView : AnimatedView
{
    public event Action? OnGrantGDPR;

    public event Action? OnDenyGDPR;

    public event Action? OnTermsOfServiceClicked;

    public event Action? OnPrivacyPolicyClicked;

    public void Grant() => OnGrantGDPR?.Invoke();

    public void Deny() => OnDenyGDPR?.Invoke();

    public void TermsOfServiceClick() => OnTermsOfServiceClicked?.Invoke();

    public void PrivacyPolicyClick() => OnPrivacyPolicyClicked?.Invoke();
}
