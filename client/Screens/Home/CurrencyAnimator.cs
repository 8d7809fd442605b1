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
    private const int MaxAmount = 20;
    private const float SpreadTime = 1;
    private const float BurstTime = 0.7f;
    private const float FlightTime = 0.7f;
    private const float Nearest = 30;
    private const float Farthest = 200;

    /// <summary>Shows an amount as that many icons, twenty at the most. Places are in the world.</summary>
    public void Run(Template icon, int amount, Vector3 origin, Vector3 destination)
    {
        var count = Math.Clamp(amount, 0, MaxAmount);
        for (var i = 0; i < count; i++)
            Fly(Host.Instantiate(icon, parent: Object), SpreadTime * i / count, origin, destination);
    }

    private void Fly(SceneObject icon, float delay, Vector3 origin, Vector3 destination)
    {
        icon.Position = origin;
        var currency = icon.Get<AnimatedCurrency>();
        currency?.PlayShowAudio();
        var (sine, cosine) = MathF.SinCos(MathF.Tau * Host.Random.NextSingle());
        var burst = new Vector3(cosine, sine, 0) * float.Lerp(Nearest, Farthest, Host.Random.NextSingle()) * Object.Scale.X;
        Host.Tweens.Sequence()
            .Wait(delay)
            .Call(() => currency?.PlayMovementClip())
            .Append(icon.TweenPosition(origin + burst, BurstTime).With(Ease.QuadOut))
            .Append(icon.TweenPosition(destination, FlightTime).With(Ease.QuadIn))
            .Call(() => icon.Destroy());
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
