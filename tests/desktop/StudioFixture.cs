using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Engine.Desktop;

namespace Engine.Tests;

/// <summary>One hidden drawing surface for all tests that take pictures; they run one after another.</summary>
public sealed class StudioFixture : IDisposable
{
    private static readonly string Folder = Path.Combine(Path.GetDirectoryName(ContentFolder.Path)!, "artifacts", "pictures");

    private readonly Lazy<Studio> _studio = new(static () => new Studio());

    /// <summary>Whether this machine has what drawing needs; the checks of the project install it.</summary>
    public static bool CanDraw { get; } = !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("CI") == "true"
        || (NativeLibrary.TryLoad("libEGL.so.1", out _) && NativeLibrary.TryLoad("libGL.so.1", out _));

    public Studio Studio => _studio.Value;

    /// <summary>Takes a picture and keeps it for people to look at, named after the test.</summary>
    public Picture Take(EngineHost host, [CallerMemberName] string name = "")
    {
        var picture = Studio.Take(host);
        picture.Save(Path.Combine(Folder, name + ".png"));
        return picture;
    }

    /// <summary>Keeps a picture of what a screen shows, where one can be drawn.</summary>
    public void Keep(EngineHost host, [CallerMemberName] string name = "")
    {
        if (CanDraw)
            Take(host, name);
    }

    public void Dispose()
    {
        if (_studio.IsValueCreated)
            Studio.Dispose();
    }
}

[CollectionDefinition("Pictures")]
public sealed class PicturesCollection : ICollectionFixture<StudioFixture>;
