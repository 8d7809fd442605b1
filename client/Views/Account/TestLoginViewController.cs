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

    /// <summary>Lets the host show this popup over the current screen.</summary>
    public static void Install(EngineHost host, SceneWireframe wireframe, ContentLibrary library) => host.Service<FacebookSdk>().Ask = () =>
    {
        var login = new TestLoginViewController(library.Template("TestLoginView"));
        login.PresentOver(wireframe.CurrentViewController!);
        return login._result.Task;
    };

    protected override void OnPresent()
    {
        View.OnChangeName += name => SignIn(name.Trim()).Detach();
        View.SetupInputField("");
        // The login gets a result however the popup is closed.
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
        var response = await SecureNetworking.Get(Server, $"/test-logins/facebook/{Uri.EscapeDataString(user)}");
        _isSigningIn = false;
        if (ViewDestroyed)
            return;
        if (response is { IsSuccess: true })
        {
            _token = new FacebookToken(user, response.DataAsText, user);
            Close();
            return;
        }
        ShowError(response?.StatusCode == (int)HttpStatusCode.NotImplemented
            ? "This server doesn't allow connecting accounts. Whoever runs it can turn that on."
            : "The server isn't responding. Please try again.");
    }

    private void ShowError(string reason)
    {
        SceneAudio.Instance.PlayError();
        View.NamingRules = reason;
        View.ReinforceNamingRules();
    }
}
