using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Game.View;

/// <summary>Points from a terrain to where its troops are sent on, with a button that ends it.</summary>
public sealed class RallyArrow : Component
{
    // Where the arrow begins, from the middle of the terrain, and how long it grows at most.
    private const float Begin = 1;
    private const float MaxLength = 2.7f;

    // How near to the button a touch must be.
    private const float Reach = 0.6f;

    private const float GrowTime = 0.4f;

    [Authored] private SpriteRenderer _arrow = null!;
    [Authored] private SceneObject _button = null!;
    [Authored] private Color _color;
    [Authored] private Color _contrastColor;

    private Vector3 _way;
    private float _grown;

    /// <summary>Shows the arrow along a way on the ground.</summary>
    public void Show(Vector3 way)
    {
        _way = way;
        _grown = 0;
        Object.ActiveSelf = true;
    }

    public void Hide() => Object.ActiveSelf = false;

    /// <summary>Whether a point on the ground lies on the button.</summary>
    public bool Touches(Vector3 point) => Object.Active && Vector3.Distance(_button.Position with { Y = 0 }, point with { Y = 0 }) < Reach;

    protected override void OnAnimate()
    {
        _grown = Math.Min(_grown + Host.FrameTime / GrowTime, 1);
        var size = Ease.BackOut(_grown);
        var direction = Vector3.Normalize(_way);
        var length = Math.Min(_way.Length() - 2 * Begin, MaxLength) * size;
        _arrow.Object.LocalPosition = direction * Begin;
        _arrow.Object.LocalRotation = FieldView.Turn(FieldView.AngleOf(_way));
        _arrow.Size = new Vector2(_arrow.Sprite!.Size.X, FieldView.Flatten(direction * length).Length());
        _arrow.Color = Color.Lerp(_color, _contrastColor, (1 + MathF.Sin((float)Host.Time * MathF.Tau)) / 2);
        _button.LocalPosition = direction * (Begin + length / 2);
        _button.LocalScale = new Vector3(size, size, 1);
    }
}
