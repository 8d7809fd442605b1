/*
 * Connects the consent view's buttons to their actions while the view is presented. Only granting
 * consent leads on, through the callback from Setup, which is also responsible for closing the
 * view, as nothing here does so.
 */
using Engine.Content;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Keeps players out of the game until they have agreed to its terms.</summary>
public sealed class GdprViewController(Template template, SceneWireframe wireframe) : RootViewController<GdprView>(template, wireframe)
{
    private Action? _dismissCallback;

    /// <param name="dismissCallback">Called when the player has agreed.</param>
    public void Setup(Action dismissCallback) => _dismissCallback = dismissCallback;

    protected override void OnPresent()
    {
        View.OnGrantGDPR += GrantGDPR;
        // Refusing only wobbles the message, so the player stays on this view.
        View.OnDenyGDPR += View.StressMessage;
        View.OnTermsOfServiceClicked += OpenTermsOfService;
        View.OnPrivacyPolicyClicked += OpenPrivacyPolicy;
    }

    protected override void OnDismiss()
    {
        View.OnGrantGDPR -= GrantGDPR;
        // Delegates for the same method and object are equal, so this removes the handler added in
        // OnPresent.
        View.OnDenyGDPR -= View.StressMessage;
        View.OnTermsOfServiceClicked -= OpenTermsOfService;
        View.OnPrivacyPolicyClicked -= OpenPrivacyPolicy;
    }

    private void OpenTermsOfService() => View.Host.OpenTermsOfService();

    private void OpenPrivacyPolicy() => View.Host.OpenPrivacyPolicy();

    private void GrantGDPR()
    {
        GDPRHelper.GrantConsent();
        _dismissCallback?.Invoke();
    }
}
