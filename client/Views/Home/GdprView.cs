using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Asks players for their consent to the data that the game stores about them.</summary>
public sealed class GdprView : AnimatedView
{
    [Authored]
    private SceneObject _message = null!;

    public event Action? OnGrantGDPR;

    public event Action? OnDenyGDPR;

    public event Action? OnTermsOfServiceClicked;

    public event Action? OnPrivacyPolicyClicked;

    /// <summary>Emphasises why the game needs the player's consent.</summary>
    public void StressMessage() => _message.Wobble(0.06f);

    public void Grant() => OnGrantGDPR?.Invoke();

    public void Deny() => OnDenyGDPR?.Invoke();

    public void TermsOfServiceClick() => OnTermsOfServiceClicked?.Invoke();

    public void PrivacyPolicyClick() => OnPrivacyPolicyClicked?.Invoke();
}
