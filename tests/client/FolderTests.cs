using Engine;
using Orvalis.Platform;
using Qel.Modules;
using Quenda;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Server;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>Whoever reads one folder need not read those that build on it.</summary>
public sealed class FolderTests
{
    /// <param name="member">A type of the assembly.</param>
    /// <param name="inseparable">Folders that know each other and are read as one.</param>
    [Theory]
    [InlineData(typeof(AppDelegate), "Views/Account", "Views/Gameplay", "Views/Cards", "Views/Chests", "Views/Home", "Views/Navigation", "Views/Progress", "Views/Ranking", "Views/Store", "Views/Tutorial")]
    [InlineData(typeof(BackendServer))]
    [InlineData(typeof(EngineHost))]
    [InlineData(typeof(GameData), "Core/Cards", "Core/Data", "Core/Entities")]
    [InlineData(typeof(ModuleStartUp))]
    [InlineData(typeof(IOrvalisPlatform))]
    [InlineData(typeof(QuendaClient))]
    [InlineData(typeof(ServerDelegate))]
    public void Folders_depend_on_their_neighbours_in_one_direction(Type member, params string[] inseparable)
    {
        var dependencies = new DependencyGraph(member.Assembly).Dependencies;
        Assert.NotEmpty(dependencies);
        dependencies = [.. dependencies.Select(one => (Join(one.User), Join(one.Used), one.Example)).Where(static one => one.Item1 != one.Item2)];

        // Topological sorting: whoever needs nobody, or is needed by nobody, is part of no circle.
        for (var count = int.MaxValue; dependencies.Count < count;)
        {
            count = dependencies.Count;
            dependencies = [.. dependencies.Where(one => dependencies.Any(other => other.User == one.Used) && dependencies.Any(other => other.Used == one.User))];
        }
        Assert.Empty(dependencies);

        string Join(string folder) => inseparable.Contains(folder) ? inseparable[0] : folder;
    }
}
