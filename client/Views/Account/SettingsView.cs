using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>Shows the sound settings and whether the account is linked to an external one.</summary>
public sealed class SettingsView : AnimatedView
{
    [Authored]
    private Toggle _music = null!;

    [Authored]
    private Toggle _sfx = null!;

    [Authored]
    private Text _version = null!;

    [Authored]
    private Text _playerId = null!;

    [Authored]
    private SceneObject _accountSyncPanel = null!;

    [Authored]
    private Text _playerSyncedName = null!;

    [Authored]
    private Text _playerSyncedXp = null!;

    [Authored]
    private SceneObject _syncButton = null!;

    [Authored]
    private SceneObject _disconnectButton = null!;

    public event Action<bool>? MusicToggled;

    public event Action<bool>? SfxToggled;

    /// <summary>Raised when the player wants to link the account or to log out.</summary>
    public event Action? SyncFacebook;

    public event Action? ClickedTermsOfService;

    public event Action? ClickedPrivacyPolicy;

    public void SetupSound(bool musicEnabled, bool sfxEnabled)
    {
        _music.SetQuietly(musicEnabled);
        _sfx.SetQuietly(sfxEnabled);
    }

    /// <param name="buildNumber">Empty or "0" if the build has no number.</param>
    public void SetupInfo(string playerId, string applicationVersion, string buildNumber) =>
        (_playerId.Content, _version.Content) =
            ($"Player ID: {playerId}", $"Version: {applicationVersion}{(buildNumber is "" or "0" ? "" : $" {buildNumber}")}");

    public void SetAccountSyncPanelVisibility(bool visible) => _accountSyncPanel.ActiveSelf = visible;

    public void ShowSynced(string name, int experience) => ShowAccount(true, name, $"XP: {StringUtils.GetSpacedString(experience)}");

    public void ShowNotSynced() => ShowAccount(false, "Not Synced", "");

    public void OnMusicTurned(bool on) => MusicToggled?.Invoke(on);

    public void OnSfxTurned(bool on) => SfxToggled?.Invoke(on);

    public void OnFacebookSync() => SyncFacebook?.Invoke();

    public void TermsOfServiceClick() => ClickedTermsOfService?.Invoke();

    public void PrivacyPolicyClick() => ClickedPrivacyPolicy?.Invoke();

    private void ShowAccount(bool synced, string name, string experience)
    {
        (_syncButton.ActiveSelf, _disconnectButton.ActiveSelf, _playerSyncedXp.Object.ActiveSelf) = (!synced, synced, synced);
        (_playerSyncedName.Content, _playerSyncedXp.Content) = (name, experience);
    }
}
