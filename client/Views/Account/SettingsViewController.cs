using Engine.Content;
using Engine.Interface;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Client.Account;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>Changes the sound settings and links the game account to an external one for use on other devices.</summary>
public sealed class SettingsViewController(
    Template template, SceneWireframe wireframe, ViewControllerFactory factory, PlayerCache playerCache, TutorialCache tutorialCache, SyncClient syncClient)
    : CloseableViewController<SettingsView>(template)
{
    private const SyncProviderType Provider = SyncProviderType.Facebook;

    protected override void OnPresent()
    {
        var host = View.Host;
        View.SetupSound(Settings.MusicEnabled, Settings.SfxEnabled);
        View.SetupInfo(playerCache.PublicId.Split('-')[0], host.Application.Version, BuildInfo.BuildNumber);
        View.MusicToggled += on => ChangeSetting(() => Settings.MusicEnabled = on);
        View.SfxToggled += on => ChangeSetting(() => Settings.SfxEnabled = on);
        View.SyncFacebook += SyncOrLogout;
        View.ClickedTermsOfService += host.OpenTermsOfService;
        View.ClickedPrivacyPolicy += host.OpenPrivacyPolicy;
        View.SetAccountSyncPanelVisibility(tutorialCache.TutorialDone);
        if (tutorialCache.TutorialDone)
            ShowAccount();
    }

    private void ChangeSetting(Action change)
    {
        change();
        // Ignores the rest of a rapid series of clicks, which could undo the change.
        View.Host.Interface.Pointer.IgnoreSeries();
        SceneAudio.Instance.LoadSettings();
        SceneAudio.Instance.PlayButtonClick();
    }

    private void ShowAccount()
    {
        if (syncClient.IsSynced(Provider))
            View.ShowSynced(playerCache.Name, playerCache.Experience);
        else
            View.ShowNotSynced();
    }

    private void SyncOrLogout()
    {
        if (syncClient.IsSynced(Provider))
        {
            View.ShowNotSynced();
            syncClient.Logout(Provider);
            return;
        }
        syncClient.Login(Provider, Sync, ShowFailure);
    }

    private void Sync()
    {
        if (ViewDestroyed)
            return;
        wireframe.PresentRequesting();
        syncClient.SyncAccount(
            Provider,
            () => FinishRequest(ShowAccount),
            other => FinishRequest(() => AskWhichToKeep(other)),
            () => FinishRequest(ShowFailure));
    }

    private void FinishRequest(Action show)
    {
        wireframe.DismissRequesting();
        if (!ViewDestroyed)
            show();
    }

    private void ShowFailure() => wireframe.PageController?.ShowMessageFeedback("Failed to connect account with Facebook.");

    private void AskWhichToKeep(PlayerRecoveryInfo other)
    {
        var popup = factory.CreateGenericPopupVc();
        popup.Setup(
            "Account Recover",
            "An account has already been linked to this provider. Do you wish to overwrite the account that's on your device with the one from our servers?\n\n"
            + $"Account in our servers\nName: {other.Name}    XP: {StringUtils.GetSpacedString(other.Experience)}");
        popup.SetupTwoButtons("OK", () => syncClient.RecoverAccountAfterConflict(other, Provider), "Cancel", () => popup.Close());
        popup.CloseCallback += () => syncClient.Logout(Provider);
        popup.PresentOver(this);
    }
}
