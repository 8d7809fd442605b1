using Engine;
using Engine.Content;
using Taloran.Battle.Tests.Core;
using Taloran.Battle.Tests.Data;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Factory;

namespace Taloran.Battle.Tests.Matches;

public sealed class EntityFactoryTests : IDisposable
{
    private readonly EngineHost _host = new();
    private readonly GameData _data = GameData.Of(ContentLibrary.Parse(
    [
        """{ "type": "EntityData", "Income": { "prefab": "Income" }, "Group": { "prefab": "Group" }, "OtherGroup": { "prefab": "Group" } }""",
        .. GameDataTests.Matches,
        """
        <Templates>
          <Template name="Player"><PlayerEntity /></Template>
          <Template name="Referee"><RefereeEntity /></Template>
          <Template name="Income"><ResourceGeneratorEntity /></Template>
          <Template name="Group"><DynamicGroupEntity /></Template>
          <Template name="GroupPresentation"><DynamicGroupEntity /></Template>
        </Templates>
        """,
    ], typeof(GameData).Assembly));

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Failed_entity_creation_leaves_no_object_behind()
    {
        using var _ = _host.Enter();
        var clock = _host.Create("Clock").Add<TestClock>();
        var factory = new EntityFactory(_data.EntityDataset, clock);

        var group = factory.CreateSimulation<DynamicGroupEntity>();
        Assert.Equal("Group", group.EntityData.Name);
        Assert.NotNull(factory.CreatePresentation<DynamicGroupEntity>());
        Assert.Equal(3, _host.MainScene.Roots.Count);

        Assert.Null(factory.CreateSimulation<TroopEntity>(group.EntityData));
        Assert.Null(factory.CreatePresentation<ResourceGeneratorEntity>());
        Assert.Equal(3, _host.MainScene.Roots.Count);

        var error = Assert.Throws<KeyNotFoundException>(factory.CreateSimulation<VisibilityEntity>);
        Assert.Equal("Unable to find entity with type Taloran.Shared.Game.Entities.VisibilityEntity registered on dataset.", error.Message);
    }
}
