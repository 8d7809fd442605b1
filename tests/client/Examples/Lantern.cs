using System.Numerics;
using Engine.Content;
using Engine.Loop;
using Engine.Scenes;

namespace Taloran.Client.Game;

/// <summary>Lights up a while after it appears.</summary>
public sealed class Lantern : Component
{
    [Authored] private float _radius;
    [Authored(Optional = true)] private float _delay = 1;
    [Authored] private SceneObject _glow = null!;

    public event Action? Lit;

    protected override void OnStarted() => Light().Detach();

    private async Task Light()
    {
        await Host.Delay((int)(_delay * 1000));
        _glow.LocalScale = new Vector3(_radius);
        Lit?.Invoke();
    }
}
