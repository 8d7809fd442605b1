using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Data;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Starts the game: makes what all screens share and shows the loading screen.</summary>
public sealed class AppDelegate(ContentLibrary library) : Component
{
    private const float ShortestLoad = 1;

    public BasicViewControllerFactory BasicVcFactory { get; } = new(library.Template("LoadingView"), library.Template("GenericPopupView"), library.Template("RequestBlockView"));

    public SceneWireframe Wireframe { get; private set; } = null!;

    /// <summary>Raised when everything is loaded: present the first root screen, which takes the place of the loading screen.</summary>
    public event Action? Loaded;

    protected override void OnCreated()
    {
        SceneAudio.Instance.Initialize(Host.Instantiate(library.Template("Audio")).Get<AudioComponent>()!);
        ClientDatasets.Instance.Initialize(library);
        Wireframe = new SceneWireframe(BasicVcFactory);
        PlayMoneyPopup.Install(Host, Wireframe, BasicVcFactory);
        Host.Application.FocusChanged += Wireframe.OnFocusChanged;
        Host.Application.Paused += Wireframe.OnPauseChanged;
    }

    protected override void OnStarted() => Wireframe.PresentLoading(new FakeLoadProgress(ShortestLoad), () => Loaded?.Invoke());

    protected override void OnDestroyed()
    {
        Host.Application.FocusChanged -= Wireframe.OnFocusChanged;
        Host.Application.Paused -= Wireframe.OnPauseChanged;
        Wireframe.Destroy();
    }
}
