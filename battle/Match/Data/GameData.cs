using System.Runtime.CompilerServices;
using Engine;
using Engine.Content;

namespace Taloran.Shared.Game.Data;

/// <summary>All authored data that battles are made of.</summary>
public sealed class GameData
{
    // Lazy, as the table may ask for a value on two threads at once.
    private static readonly ConditionalWeakTable<ContentLibrary, Lazy<GameData>> Cache = [];

    private readonly ContentLibrary _library;
    private readonly Lazy<string> _checksum;

    private GameData(ContentLibrary library)
    {
        _library = library;
        _checksum = new Lazy<string>(() => BattleChecksum.Compute(Folder));
        EntityDataset = new EntityDataset(library.All<EntityData>());
        CardDataset = new CardDataset(library.All<CardData>());
        MapDataset = new MapDataset(library.All<MapData>());
        MatchDataset = library.All<MatchDataset>().Single();
        if (new GameMistakes(this, library).Find().FirstOrDefault() is { } mistake)
            throw mistake;
        Warnings = [.. library.Warnings, .. new GameVisuals(this, library).AssignAll()];
    }

    /// <summary>What is still to be drawn or played, each with its place and what stands in for it.</summary>
    public IReadOnlyList<string> Warnings { get; }

    /// <summary>The content folder that it comes from.</summary>
    public string Folder => _library.Folder;

    /// <summary>Equal where battles are: for the same data and templates, whatever they look like. Computed when it is first asked for.</summary>
    public string Checksum => _checksum.Value;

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

    /// <summary>The data in a library, the same for all who ask; fails with the place of a mistake that would break battles.</summary>
    public static GameData Of(ContentLibrary library) => Cache.GetValue(library, static library => new Lazy<GameData>(() => new GameData(library))).Value;

    /// <summary>Reads what the game's battles are made of, without what only players see.</summary>
    public static GameData Load() => Of(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly));
}
