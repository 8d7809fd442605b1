using Engine;
using Engine.Content;

namespace Taloran.Client.App;

/// <summary>Provides the templates of the screens once they are loaded.</summary>
public interface IAssetBundleLibrary
{
    /// <summary>The templates of the screens. Null until <see cref="LoadEssentials"/> has been called.</summary>
    IAssetBundleWrapper? BundleViewTemplates { get; }

    Task LoadEssentials();
}

/// <summary>Templates by name.</summary>
public interface IAssetBundleWrapper
{
    /// <summary>Completes when all templates are available.</summary>
    Task LoadOperation { get; }

    bool Contains(string name);

    /// <summary>Returns the template with the given name. Throws if there is none.</summary>
    Template LoadAsset(string name);
}

/// <summary>Adapter that gives access to the content's templates by name.</summary>
public sealed class AssetBundleLibrary : IAssetBundleLibrary
{
    private ContentLibrary _content = null!;

    public IAssetBundleWrapper? BundleViewTemplates { get; private set; }

    /// <summary>The instance of the current host.</summary>
    public static AssetBundleLibrary GetInstance() => EngineHost.Current!.Service<AssetBundleLibrary>();

    public void Initialize(ContentLibrary content) => _content = content;

    // Completes immediately because the content library is already loaded.
    public Task LoadEssentials()
    {
        BundleViewTemplates = new AssetBundleWrapper(_content);
        return BundleViewTemplates.LoadOperation;
    }
}

/// <summary>The templates of a content library.</summary>
public sealed class AssetBundleWrapper(ContentLibrary content) : IAssetBundleWrapper
{
    public Task LoadOperation => Task.CompletedTask;

    public bool Contains(string name) => content.Templates.ContainsKey(name);

    public Template LoadAsset(string name) => content.Template(name);
}
