using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Core;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Account;

/// <summary>Lets players choose their name.</summary>
/// <param name="isTutorial">Whether the player has not chosen a name yet.</param>
public sealed class ChangeNameViewController(
    Template template, SceneWireframe wireframe, ViewControllerFactory factory, PlayerClient playerClient, PlayerCache playerCache, bool isTutorial)
    : CloseableViewController<ChangeNameView>(template)
{
    public static bool ValidateName(string name) => PlayerName.IsValid(name);

    protected override void OnPresent()
    {
        View.OnChangeName += ChangeName;
        View.SetupInputField(isTutorial ? "" : playerCache.Name);
    }

    protected override void OnDismiss() => View.OnChangeName -= ChangeName;

    private void ChangeName(string entered)
    {
        var name = entered.Trim();
        if (name == playerCache.Name)
        {
            Close();
        }
        else if (PlayerName.GetError(name) is { } error)
        {
            SceneAudio.Instance.PlayError();
            View.NamingRules = error;
            View.ReinforceNamingRules();
        }
        else
        {
            wireframe.PresentRequesting();
            playerClient.ChangePlayerName(name, OnSuccess, _ => OnFailure());
        }
    }

    private void OnSuccess()
    {
        wireframe.DismissRequesting();
        Close();
    }

    private void OnFailure()
    {
        wireframe.DismissRequesting();
        if (ViewObject is not { Active: true })
            return;
        var popup = factory.CreateGenericPopupVc();
        popup.Setup("Error", "An error occurred while changing your name.");
        popup.SetupSingleButton("OK", () => popup.Close());
        popup.PresentOver(this);
    }
}
