using System.Numerics;
using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Lets what was won burst out of a place and fly, one after the other, to where it is counted.</summary>
public sealed class CurrencyAnimator : Element
{
    private const float SpreadTime = 1;
    private const float BurstTime = 0.7f;
    private const float FlightTime = 0.7f;
    private const float Nearest = 30;
    private const float Farthest = 200;

    private const float Shade = 0.5f;
    private const float ShadeTime = 1.7f;

    /// <summary>Darkens what lies behind the icons.</summary>
    [Authored(Optional = true)]
    private Image? _overlay = null;

    private readonly List<Tween> _flights = [];
    private int _maxAmount = 20;
    private Action<int, Vector2>? _callback;
    private Action? _completionCallback;

    /// <summary>Sets what is called for each icon that arrives, with its share of the amount and its place.</summary>
    public void SetCallback(Action<int, Vector2>? callback) => _callback = callback;

    /// <summary>Sets what is called when a whole amount has arrived.</summary>
    public void SetCompletionCallback(Action? callback) => _completionCallback = callback;

    /// <summary>Sets how many icons fly at the most, whatever the amount.</summary>
    public void SetMaxAmount(int amount) => _maxAmount = amount;

    /// <summary>Lets all that still flies arrive at once.</summary>
    public void Cleanup()
    {
        foreach (var flight in _flights.ToArray())
            flight.Complete();
    }

    /// <summary>Shows an amount as that many icons, or as many as may fly. Places are in the world.</summary>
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

    // In a window of another size the icons would fly to where their counter was.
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
