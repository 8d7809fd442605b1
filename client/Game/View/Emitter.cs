using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.View;

/// <summary>Plays effects at the position of its entity.</summary>
public sealed class Emitter : Component
{
    /// <summary>Where the effects appear, relative to the object.</summary>
    [Authored(Optional = true)] private Vector3 _offset;

    public void Play(Template effect)
    {
        // Skips the effects of a hidden entity. They would rise out of the clouds.
        if (Object.Active)
            Effects.Find(Host)?.Play(effect, Object.ToWorld(_offset));
    }

    public void PlayHome(Template effect) => PlayFor(Team.Home, effect);

    public void PlayVisitor(Template effect) => PlayFor(Team.Visitor, effect);

    private void PlayFor(Team team, Template effect)
    {
        if (Require<IHasTeam>().Team == team)
            Play(effect);
    }
}
