using System.Net;
using Engine;
using Engine.Content;
using Engine.Loop;
using Qel.Modules;
using Qel.Modules.Device;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

/// <summary>Replaces Facebook's login: players can sign in as any test user, without a password. Only development servers accept this.</summary>
public sealed class TestLoginViewController(Template template) : CloseableViewController<ChangeNameView>(template)
{
    private const string Server = "https://logins.qel.example";

    private readonly TaskCompletionSource<FacebookLoginResult> _result = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private FacebookToken? _token;
    private bool _isSigningIn;

    /// <summary>Makes Facebook logins open this popup over the current screen if the server allows test users.</summary>
    public static void Install(EngineHost host, SceneWireframe wireframe, ContentLibrary library) => host.Service<FacebookSdk>().Ask = async () =>
    {
        var screen = wireframe.CurrentViewController!.TopMostViewController;
        wireframe.PresentRequesting();
        // Checks whether the server allows test users. If so, it returns a token for any name.
        var (_, error) = await RequestToken("test");
        wireframe.DismissRequesting();
        if (error != null)
            wireframe.PageController?.ShowMessageFeedback(error);
        if (error != null || screen.ViewDestroyed)
            return new FacebookLoginResult(null, null);
        var login = new TestLoginViewController(library.Template("TestLoginView"));
        login.PresentOver(screen);
        return await login._result.Task;
    };

    protected override void OnPresent()
    {
        View.OnChangeName += name => SignIn(name.Trim()).Detach();
        View.SetupInputField("");
        // The login gets a result no matter how the popup is closed.
        CancellationToken.Register(() => _result.TrySetResult(new FacebookLoginResult(null, _token)));
    }

    private async Task SignIn(string user)
    {
        if (_isSigningIn)
            return;
        if (user.Length == 0 || !user.All(char.IsLetterOrDigit))
        {
            ShowError("Use only letters and digits.");
            return;
        }
        _isSigningIn = true;
        var (token, error) = await RequestToken(user);
        _isSigningIn = false;
        if (ViewDestroyed)
            return;
        if (error != null)
        {
            ShowError(error);
            return;
        }
        _token = new FacebookToken(user, token!, user);
        Close();
    }

    private static async Task<(string? Token, string? Error)> RequestToken(string user)
    {
        var response = await SecureNetworking.Get(Server, $"/test-logins/facebook/{Uri.EscapeDataString(user)}");
        if (response is { IsSuccess: true })
            return (response.DataAsText, null);
        return (null, response?.StatusCode == (int)HttpStatusCode.NotImplemented
            ? "Accounts can't be connected here."
            : "The server isn't responding. Please try again.");
    }

    private void ShowError(string reason)
    {
        SceneAudio.Instance.PlayError();
        View.NamingRules = reason;
        View.ReinforceNamingRules();
    }
}
