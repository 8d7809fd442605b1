using System.Runtime.CompilerServices;
using Engine;
using Engine.Content;

namespace Taloran.Shared.Game.Data;

/// <summary>All authored data for battles.</summary>
public sealed class GameData
{
    // The table may call its factory on two threads at the same time. Lazy ensures that the data is only created once.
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

    /// <summary>Problems in the content that do not stop the game, such as missing sprites.</summary>
    public IReadOnlyList<string> Warnings { get; }

    /// <summary>The content folder that the data comes from.</summary>
    public string Folder => _library.Folder;

    /// <summary>
    /// The checksum of everything that affects battles. Content that only looks different has the same checksum. Computed on
    /// first use.
    /// </summary>
    public string Checksum => _checksum.Value;

    /// <summary>The template of an empty simulation.</summary>
    public Template SimulationPrefab => _library.Template("SimulationWorld");

    /// <summary>The template of the empty world that displays a battle.</summary>
    public Template PresentationPrefab => _library.Template("PresentationWorld");

    /// <summary>The template of the clock that synchronises clients with a battle on a server.</summary>
    public Template NetworkClockPrefab => _library.Template("NetworkClock");

    public EntityDataset EntityDataset { get; }

    public CardDataset CardDataset { get; }

    public MapDataset MapDataset { get; }

    public MatchDataset MatchDataset { get; }

    /// <summary>
    /// Returns the battle data of a library. All callers share the same object. If the data contains errors, throws an exception that
    /// says where the first one is.
    /// </summary>
    public static GameData Of(ContentLibrary library) => Cache.GetValue(library, static library => new Lazy<GameData>(() => new GameData(library))).Value;

    /// <summary>Loads the battle data from the content folder, without the templates that display battles.</summary>
    public static GameData Load() => Of(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly));
}
