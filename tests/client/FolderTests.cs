using Engine;
using Orvalis.Platform;
using Qel.Modules;
using Quenda;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Server;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>
/// Tests that source folders have no circular dependencies, so that readers can understand a folder without reading the folders that
/// use it.
/// </summary>
public sealed class FolderTests
{
    /// <param name="member">A type in the assembly.</param>
    /// <param name="inseparable">Folders that depend on each other and are treated as one.</param>
    [Theory]
    [InlineData(typeof(AppDelegate), "Views/Account", "Views/Gameplay", "Views/Cards", "Views/Chests", "Views/Home", "Views/Navigation", "Views/Progress", "Views/Ranking", "Views/Store", "Views/Tutorial")]
    [InlineData(typeof(BackendServer))]
    [InlineData(typeof(EngineHost))]
    [InlineData(typeof(GameData), "Core/Cards", "Core/Data", "Core/Entities")]
    [InlineData(typeof(ModuleStartUp))]
    [InlineData(typeof(IOrvalisPlatform))]
    [InlineData(typeof(QuendaClient))]
    [InlineData(typeof(ServerDelegate))]
    public void Source_folders_have_no_circular_dependencies(Type member, params string[] inseparable)
    {
        var dependencies = new DependencyGraph(member.Assembly).Dependencies;
        Assert.NotEmpty(dependencies);
        dependencies = [.. dependencies.Select(one => (Join(one.User), Join(one.Used), one.Example)).Where(static one => one.Item1 != one.Item2)];

        // Topological sorting: repeatedly removes folders that depend on nothing, or on which nothing depends. If any remain, there is
        // a cycle.
        for (var count = int.MaxValue; dependencies.Count < count;)
        {
            count = dependencies.Count;
            dependencies =
            [
                .. dependencies.Where(one =>
                    dependencies.Any(other => other.User == one.Used) && dependencies.Any(other => other.Used == one.User)),
            ];
        }
        Assert.Empty(dependencies);

        string Join(string folder) => inseparable.Contains(folder) ? inseparable[0] : folder;
    }
}
