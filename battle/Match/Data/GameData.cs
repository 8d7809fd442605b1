using Engine.Content;
using Engine.Graphics;

namespace Taloran.Shared.Game.Data;

/// <summary>All authored data that battles are made of.</summary>
public sealed class GameData
{
    private const string VisualEnding = "Presentation";
    private const string BlueprintEnding = "Blueprint";

    private readonly ContentLibrary _library;

    public GameData(ContentLibrary library)
    {
        _library = library;
        EntityDataset = new EntityDataset(library.All<EntityData>());
        CardDataset = new CardDataset(library.All<CardData>());
        MapDataset = new MapDataset(library.All<MapData>());
        MatchDataset = library.All<MatchDataset>().Single();
        // Found by name and not by reference: battles also run where nothing that shows them is loaded.
        foreach (var entity in EntityDataset)
        {
            entity.VisualPrefab = library.Templates.GetValueOrDefault(entity.Prefab?.Name + VisualEnding);
            if (entity is BuildingData building)
                building.Blueprint = library.Templates.GetValueOrDefault(entity.Prefab?.Name + BlueprintEnding);
        }
        foreach (var map in MapDataset)
            map.VisualPrefab = library.Templates.GetValueOrDefault(map.Name + VisualEnding);
        foreach (var card in CardDataset)
        {
            card.Frame = library.Find<Sprite>("card_" + card.Key);
            card.InactiveFrame = library.Find<Sprite>($"card_{card.Key}_locked");
        }
    }

    /// <summary>The simulated world, empty.</summary>
    public Template SimulationPrefab => _library.Template("SimulationWorld");

    /// <summary>The world that shows a battle, empty.</summary>
    public Template PresentationPrefab => _library.Template("PresentationWorld");

    /// <summary>The clock that the players of a battle on a server follow.</summary>
    public Template NetworkClockPrefab => _library.Template("NetworkClock");

    public EntityDataset EntityDataset { get; }

    public CardDataset CardDataset { get; }

    public MapDataset MapDataset { get; }

    public MatchDataset MatchDataset { get; }
}
