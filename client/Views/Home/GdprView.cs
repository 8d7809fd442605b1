using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Asks players to accept the terms of service and the privacy policy.</summary>
public sealed class GdprView : AnimatedView
{
    [Authored]
    private SceneObject _message = null!;

    public event Action? OnGrantGDPR;

    public event Action? OnDenyGDPR;

    public event Action? OnTermsOfServiceClicked;

    public event Action? OnPrivacyPolicyClicked;

    /// <summary>Emphasises what players have to accept.</summary>
    public void StressMessage() => _message.Wobble(0.06f);

    public void Grant() => OnGrantGDPR?.Invoke();

    public void Deny() => OnDenyGDPR?.Invoke();

    public void TermsOfServiceClick() => OnTermsOfServiceClicked?.Invoke();

    public void PrivacyPolicyClick() => OnPrivacyPolicyClicked?.Invoke();
}
