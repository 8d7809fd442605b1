using Engine;
using Engine.Content;
using Taloran.Shared.Game.Data;

namespace Taloran.Art.Battle.Field;

/// <summary>The battle data, as the game loads it.</summary>
internal static class GameContent
{
    public static ContentLibrary Library { get; } = ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(MapData).Assembly);
}
