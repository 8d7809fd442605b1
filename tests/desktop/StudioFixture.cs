using System.Runtime.CompilerServices;
using Engine.Desktop;

namespace Engine.Tests;

/// <summary>One hidden drawing surface for all tests that take pictures; they run one after another.</summary>
public sealed class StudioFixture : IDisposable
{
    private static readonly string Folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");

    public Studio Studio { get; } = new();

    /// <summary>Takes a picture and keeps it for people to look at, named after the test.</summary>
    public Picture Take(EngineHost host, [CallerMemberName] string name = "")
    {
        var picture = Studio.Take(host);
        picture.Save(Path.Combine(Folder, name + ".png"));
        return picture;
    }

    public void Dispose() => Studio.Dispose();
}

[CollectionDefinition("Pictures")]
public sealed class PicturesCollection : ICollectionFixture<StudioFixture>;
