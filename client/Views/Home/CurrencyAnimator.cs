using System.Numerics;
using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Shows rewards as icons that burst out of one place and fly to another, where they are counted.</summary>
public sealed class CurrencyAnimator : Element
{
    private const float SpreadTime = 1;
    private const float BurstTime = 0.7f;
    private const float FlightTime = 0.7f;
    private const float Nearest = 30;
    private const float Farthest = 200;

    private const float Shade = 0.5f;
    private const float ShadeTime = 1.7f;

    /// <summary>Darkens the screen behind the icons.</summary>
    [Authored(Optional = true)]
    private Image? _overlay = null;

    private readonly List<Tween> _flights = [];
    private int _maxAmount = 20;
    private Action<int, Vector2>? _callback;
    private Action? _completionCallback;

    /// <summary>Sets the callback for each icon that arrives. It receives the icon's part of the amount and its destination.</summary>
    public void SetCallback(Action<int, Vector2>? callback) => _callback = callback;

    /// <summary>Sets the callback for when all icons of an amount have arrived.</summary>
    public void SetCompletionCallback(Action? callback) => _completionCallback = callback;

    /// <summary>Sets the maximum number of icons for an amount.</summary>
    public void SetMaxAmount(int amount) => _maxAmount = amount;

    /// <summary>Makes all flying icons arrive immediately.</summary>
    public void Cleanup()
    {
        foreach (var flight in _flights.ToArray())
            flight.Complete();
    }

    /// <summary>Shows one icon per unit of the amount, up to the maximum. Positions are in world coordinates.</summary>
    public void Run(Template icon, int amount, Vector3 origin, Vector3 destination)
    {
        var count = Math.Clamp(amount, 0, Math.Max(_maxAmount, 0));
        var remaining = count;
        for (var i = 0; i < count; i++)
            Fly(Host.Instantiate(icon, parent: Object), SpreadTime * i / count, origin, destination, Arrive);
        if (_overlay == null)
            return;
        Host.Tweens.Stop(_overlay);
        _overlay.Object.ActiveSelf = true;
        _overlay.TweenAlpha(Shade, 0.15f);
        _overlay.TweenAlpha(0, 0.3f).After(ShadeTime).Then(() => _overlay.Object.ActiveSelf = false);

        void Arrive()
        {
            _callback?.Invoke(amount / count, new Vector2(destination.X, destination.Y));
            if (--remaining == 0)
                _completionCallback?.Invoke();
        }
    }

    // Ends all flights when the window is resized. The icons would otherwise fly to the old position of their counter.
    protected override void OnCreated() => Host.Display.Resized += Cleanup;

    protected override void OnDestroyed() => Host.Display.Resized -= Cleanup;

    private void Fly(SceneObject icon, float delay, Vector3 origin, Vector3 destination, Action arrive)
    {
        icon.Position = origin;
        var currency = icon.Get<AnimatedCurrency>();
        currency?.PlayShowAudio();
        var (sine, cosine) = MathF.SinCos(MathF.Tau * Host.Random.NextSingle());
        var burst = new Vector3(cosine, sine, 0) * float.Lerp(Nearest, Farthest, Host.Random.NextSingle()) * Object.Scale.X;
        var flight = Host.Tweens.Sequence();
        _flights.Add(flight);
        flight
            .Wait(delay)
            .Call(() => currency?.PlayMovementClip())
            .Append(icon.TweenPosition(origin + burst, BurstTime).With(Ease.QuadOut))
            .Append(icon.TweenPosition(destination, FlightTime).With(Ease.QuadIn))
            .Call(() =>
            {
                _flights.Remove(flight);
                icon.Destroy();
                arrive();
            });
    }
}

/// <summary>The sounds of a flying icon.</summary>
public sealed class AnimatedCurrency : Component
{
    [Authored]
    private AudioClip _showClip = null!;

    [Authored]
    private AudioClip _movementClip = null!;

    [Authored(Optional = true)]
    private float _showVolume = 0.5f;

    [Authored(Optional = true)]
    private float _movementVolume = 0.5f;

    public void PlayShowAudio() => SceneAudio.Instance.PlaySfx(_showClip, _showVolume);

    public void PlayMovementClip() => SceneAudio.Instance.PlaySfx(_movementClip, _movementVolume);
}
