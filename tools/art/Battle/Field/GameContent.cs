using Engine;
using Engine.Content;
using Taloran.Shared.Game.Data;

namespace Taloran.Art.Battle.Field;

/// <summary>The data of battles as the game reads it.</summary>
internal static class GameContent
{
    public static ContentLibrary Library { get; } = ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(MapData).Assembly);
}
