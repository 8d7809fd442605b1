namespace Engine.Tweens;

/// <summary>Changes a single value of its target.</summary>
internal sealed class ValueTween<TTarget, T> : Tween where TTarget : class
{
    private readonly TTarget _target;
    private readonly Func<TTarget, T> _get;
    private readonly Action<TTarget, T> _set;
    private readonly Func<T, float, T> _path;
    private T _from = default!;

    public ValueTween(TTarget target, Func<TTarget, T> get, Action<TTarget, T> set, Func<T, float, T> path, float seconds) : base(target, Ease.QuadOut)
    {
        (_target, _get, _set, _path) = (target, get, set, path);
        Duration = seconds;
    }

    private protected override void CaptureStart() => _from = _get(_target);

    private protected override void Apply(float progress) => _set(_target, _path(_from, progress));
}
