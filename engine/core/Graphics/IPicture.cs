namespace Engine.Graphics;

/// <summary>A component that shows a sprite.</summary>
public interface IPicture
{
    Sprite? Sprite { get; set; }

    Color Color { get; set; }
}
