using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The arenas by number, starting with 1.</summary>
public sealed class ArenaDataset(IEnumerable<ArenaInfoData> arenas) : Dataset<int, ArenaInfoData>(arenas, static arena => arena.Number);

/// <summary>The name and image of an arena in the menus.</summary>
public sealed class ArenaInfoData : DataAsset
{
    public required int Number { get; init; }

    public required string ArenaName { get; init; }

    public required Sprite Sprite { get; init; }

    /// <summary>Creates a placeholder for an arena that this version of the game does not have.</summary>
    internal ArenaInfoData CreateFallback(int number) => new() { Name = $"arena_{number}", Number = number, ArenaName = "New Arena", Sprite = Sprite };

    protected override string? GetDefaultReference(string key) => key == "sprite" ? $"arena_{Name}|arena_fords" : null;
}
