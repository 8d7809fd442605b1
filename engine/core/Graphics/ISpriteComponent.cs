/*
 * Contracts for a settable colour and, built on it, a nullable sprite.
 */
namespace Engine.Graphics;

public interface IColored
{
    Color Color { get; set; }
}

public interface ISpriteComponent : IColored
{
    Sprite? Sprite { get; set; }
}
