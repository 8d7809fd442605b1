namespace Engine.Graphics;

/// <summary>A component with a colour.</summary>
public interface IColored
{
    Color Color { get; set; }
}

/// <summary>A component that shows a sprite.</summary>
public interface ISpriteComponent : IColored
{
    Sprite? Sprite { get; set; }
}
