using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Tweens;

/// <summary>Starts tweens of common values. Use <see cref="TweenRunner.Change"/> for all others. Times are in seconds.</summary>
public static class TweenExtensions
{
    extension(EngineHost host)
    {
        public TweenRunner Tweens => host.Service(static host => new TweenRunner(host));
    }

    public static Tween TweenPosition(this SceneObject target, Vector3 to, float seconds) =>
        target.Host.Tweens.Change(
            target, static t => t.Position, static (t, v) => t.Position = v, (from, progress) => Vector3.Lerp(from, to, progress), seconds);

    public static Tween TweenLocalPosition(this SceneObject target, Vector3 to, float seconds) =>
        target.Move((from, progress) => Vector3.Lerp(from, to, progress), seconds);

    /// <summary>Moves the object in local space, on an arc of the given height.</summary>
    public static Tween Jump(this SceneObject target, Vector3 to, float height, float seconds) =>
        target.Move((from, progress) => Vector3.Lerp(from, to, progress) + Vector3.UnitY * (4 * height * progress * (1 - progress)), seconds);

    /// <summary>Shakes the object around its current position.</summary>
    /// <param name="strength">The maximum distance along each axis.</param>
    /// <param name="perSecond">How often the direction changes per second.</param>
    /// <param name="fades">Whether the movement gradually becomes weaker.</param>
    public static Tween ShakePosition(this SceneObject target, Vector3 strength, float seconds, int perSecond = 10, bool fades = true) =>
        target.Move((from, progress) => from + strength * GetShakeOffset(progress, seconds * perSecond, fades), seconds).With(Ease.Linear);

    public static Tween TweenScale(this SceneObject target, Vector3 to, float seconds) =>
        target.Grow((from, progress) => Vector3.Lerp(from, to, progress), seconds);

    /// <summary>Changes the scale by up to the given amount and lets it swing back to normal.</summary>
    /// <param name="swings">How often the object returns to its normal size.</param>
    /// <param name="elasticity">How far the size swings to the other side, from 0 to 1.</param>
    public static Tween PunchScale(this SceneObject target, Vector3 by, float seconds, int swings = 10, float elasticity = 1) =>
        target.Grow((from, progress) => from + by * GetSwing(progress, swings, elasticity), seconds).With(Ease.Linear);

    public static Tween TweenRotation(this SceneObject target, Quaternion to, float seconds) =>
        target.Turn((from, progress) => Quaternion.Slerp(from, to, progress), seconds);

    /// <summary>Shakes the object's rotation around its z axis, by up to the given number of degrees.</summary>
    /// <param name="perSecond">How often the direction changes per second.</param>
    /// <param name="fades">Whether the movement gradually becomes weaker.</param>
    public static Tween ShakeRotation(this SceneObject target, float degrees, float seconds, int perSecond = 10, bool fades = true) => target.Turn(
        (from, progress) =>
        {
            var angle = degrees * GetShakeOffset(progress, seconds * perSecond, fades).X;
            return from * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(angle));
        },
        seconds).With(Ease.Linear);

    /// <summary>Moves an area relative to its parent. The parent can move or change its size during the tween.</summary>
    public static Tween TweenOffset(this Rectangle target, Vector2 to, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.Offset, static (t, v) => t.Offset = v, (from, progress) => Vector2.Lerp(from, to, progress), seconds);

    public static Tween TweenSize(this Rectangle target, Vector2 to, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.Size, static (t, v) => t.Size = v, (from, progress) => Vector2.Lerp(from, to, progress), seconds);

    public static Tween TweenAlpha(this CanvasGroup target, float to, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.Alpha, static (t, v) => t.Alpha = v, (from, progress) => float.Lerp(from, to, progress), seconds);

    public static Tween TweenAlpha<T>(this T target, float to, float seconds) where T : Component, IColored =>
        target.Host.Tweens.Change(
            target, static t => t.Color.A, static (t, v) => t.Color = t.Color.WithAlpha(v), (from, progress) => float.Lerp(from, to, progress), seconds);

    public static Tween TweenColor<T>(this T target, Color to, float seconds) where T : Component, IColored =>
        target.Host.Tweens.Change(target, static t => t.Color, static (t, v) => t.Color = v, (from, progress) => Color.Lerp(from, to, progress), seconds);

    public static Tween TweenFill(this Image target, float to, float seconds) =>
        target.Host.Tweens.Change(
            target, static t => t.FillAmount, static (t, v) => t.FillAmount = v, (from, progress) => float.Lerp(from, to, progress), seconds);

    private static Tween Move(this SceneObject target, Func<Vector3, float, Vector3> path, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.LocalPosition, static (t, v) => t.LocalPosition = v, path, seconds);

    private static Tween Grow(this SceneObject target, Func<Vector3, float, Vector3> path, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.LocalScale, static (t, v) => t.LocalScale = v, path, seconds);

    private static Tween Turn(this SceneObject target, Func<Quaternion, float, Quaternion> path, float seconds) =>
        target.Host.Tweens.Change(target, static t => t.LocalRotation, static (t, v) => t.LocalRotation = v, path, seconds);

    private static float GetSwing(float progress, int swings, float elasticity)
    {
        var swing = MathF.Sin(progress * swings * MathF.PI) * (1 - progress) * (1 - progress);
        return swing < 0 ? swing * elasticity : swing;
    }

    /// <summary>
    /// Returns an offset between -1 and 1 on each axis. Its sign changes with each turn. Without fading, the offset only ends at 0 if
    /// the number of turns is whole.
    /// </summary>
    private static Vector3 GetShakeOffset(float progress, float turns, bool fades)
    {
        var at = progress * turns;
        var turn = (int)at;
        var position = Vector3.Lerp(GetTurningPoint(turn, turns), GetTurningPoint(turn + 1, turns), at - turn);
        return fades ? position * (1 - progress) : position;

        static Vector3 GetTurningPoint(int turn, float turns) => turn == 0 || turn >= turns
            ? Vector3.Zero
            : new Vector3(GetDistance(turn), GetDistance(turn + 0.3f), GetDistance(turn + 0.7f)) * (turn % 2 == 0 ? 1 : -1);

        // Looks random because the fractional parts of multiples of the golden ratio never repeat.
        static float GetDistance(float turn) => 0.5f + turn * 0.618034f % 1 / 2;
    }
}
