using Orvalis.Platform;
using Qel.Modules;
using Quenda;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>Whoever reads one folder need not read those that build on it.</summary>
public sealed class FolderTests
{
    [Theory]
    [InlineData(typeof(AppDelegate))]
    [InlineData(typeof(BackendServer))]
    [InlineData(typeof(GameData))]
    [InlineData(typeof(ModuleStartUp))]
    [InlineData(typeof(IOrvalisPlatform))]
    [InlineData(typeof(QuendaClient))]
    public void Folders_of_an_assembly_depend_on_each_other_in_one_direction(Type member)
    {
        var dependencies = new SourceMap(member.Assembly).Dependencies;
        Assert.NotEmpty(dependencies);

        // Topological sorting: whoever needs nobody, or is needed by nobody, is part of no circle.
        for (var count = int.MaxValue; dependencies.Count < count;)
        {
            count = dependencies.Count;
            dependencies = [.. dependencies.Where(one => dependencies.Any(other => other.User == one.Used) && dependencies.Any(other => other.Used == one.User))];
        }
        Assert.Empty(dependencies);
    }
}
