using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Game.View;

/// <summary>Shows where a rally leads, with a button that cancels it.</summary>
public sealed class RallyArrow : Component
{
    // The distance from the centre of the terrain to the start of the arrow, and the arrow's maximum length.
    private const float StartDistance = 1;
    private const float MaxLength = 2.7f;

    // The radius of the area in which a touch presses the button, in world units.
    private const float ButtonRadius = 0.6f;

    private const float GrowTime = 0.4f;

    [Authored] private SpriteRenderer _arrow = null!;
    [Authored] private SceneObject _button = null!;
    [Authored] private Color _color;
    [Authored] private Color _contrastColor;

    private Vector3 _offset;
    private float _growth;

    /// <param name="offset">The vector from the terrain to the target.</param>
    public void Show(Vector3 offset)
    {
        _offset = offset;
        _growth = 0;
        Object.ActiveSelf = true;
    }

    public void Hide() => Object.ActiveSelf = false;

    /// <summary>Whether a point on the ground is on the button.</summary>
    public bool Touches(Vector3 point) => Object.Active && Vector3.Distance(_button.Position with { Y = 0 }, point with { Y = 0 }) < ButtonRadius;

    protected override void OnAnimate()
    {
        _growth = Math.Min(_growth + Host.FrameTime / GrowTime, 1);
        var size = Ease.BackOut(_growth);
        var direction = Vector3.Normalize(_offset);
        var length = Math.Min(_offset.Length() - 2 * StartDistance, MaxLength) * size;
        _arrow.Object.LocalPosition = direction * StartDistance;
        _arrow.Object.LocalRotation = FieldProjection.CreateRotation(FieldProjection.GetAngle(_offset));
        _arrow.Size = new Vector2(_arrow.Sprite!.Size.X, FieldProjection.Project(direction * length).Length());
        _arrow.Color = Color.Lerp(_color, _contrastColor, (1 + MathF.Sin((float)Host.Time * MathF.Tau)) / 2);
        _button.LocalPosition = direction * (StartDistance + length / 2);
        _button.LocalScale = new Vector3(size, size, 1);
    }
}
