using Engine;
using Engine.Content;

namespace Taloran.Client.App;

/// <summary>What screens are made from. It is read before the first of them is shown.</summary>
public interface IAssetBundleLibrary
{
    /// <summary>The templates of the screens, or null before <see cref="LoadEssentials"/>.</summary>
    IAssetBundleWrapper? BundleViewTemplates { get; }

    Task LoadEssentials();
}

/// <summary>Templates by name.</summary>
public interface IAssetBundleWrapper
{
    /// <summary>Ends when everything can be loaded.</summary>
    Task LoadOperation { get; }

    bool Contains(string name);

    /// <summary>The template with a name; fails when there is none.</summary>
    Template LoadAsset(string name);
}

/// <summary>Adapter that gives the content's templates to code that knows only their names.</summary>
public sealed class AssetBundleLibrary : IAssetBundleLibrary
{
    private ContentLibrary _content = null!;

    public IAssetBundleWrapper? BundleViewTemplates { get; private set; }

    /// <summary>The library of the current host.</summary>
    public static AssetBundleLibrary GetInstance() => EngineHost.Current!.Service<AssetBundleLibrary>();

    public void Initialize(ContentLibrary content) => _content = content;

    // Nothing to load: the content was read as a whole before the program started.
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
