using Engine;
using Engine.Content;

namespace Qel.Modules;

/// <summary>What authors set for one module, kept in the content under the name of its type.</summary>
public abstract class ModuleData : DataAsset
{
    /// <summary>Gives a host's modules the content that they find their data in.</summary>
    public static void Provide(EngineHost host, ContentLibrary library) => host.Service<Source>().Library = library;

    /// <summary>The current host's data of a type, or null when its content has none.</summary>
    public static T? Load<T>() where T : ModuleData => EngineHost.Current?.Service<Source>().Library?.Find<T>(typeof(T).Name);

    private sealed class Source
    {
        public ContentLibrary? Library { get; set; }
    }
}
