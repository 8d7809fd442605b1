using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.View;

/// <summary>Plays the battlefield's effects where its entity is.</summary>
public sealed class Emitter : Component
{
    /// <summary>Where effects appear, seen from the object.</summary>
    [Authored(Optional = true)] private Vector3 _offset;

    public void Play(string effect) => Effects.Find(Host)?.Play(effect, Object.ToWorld(_offset));

    /// <summary>Plays an effect that each side has in its own colours: its name begins with the side's.</summary>
    public void PlayOwn(string effect) => Play($"{Require<IHasTeam>().Team}{effect}");
}
