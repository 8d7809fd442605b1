using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Game;

/// <summary>Shows the winner's celebration at the end of a battle.</summary>
public sealed class Celebration : Component
{
    // The time between lighting up two terrains, and how long each light takes to fade out, in seconds.
    private const float TerrainInterval = 0.3f;
    private const float TerrainDuration = 0.8f;

    [Authored] private ParticleSystem _homePaper = null!;
    [Authored] private ParticleSystem _visitorPaper = null!;

    private RefereeEntity? _referee;

    protected override void OnFrame()
    {
        if (_referee != null)
            return;
        _referee = PresentationWorld.Find()?.State.FindReferee();
        if (_referee != null)
            _referee.OnFinished.Action += Celebrate;
    }

    private void Celebrate()
    {
        var winner = _referee!.WinnerTeam;
        foreach (var troop in _referee.State.Get<TroopEntity>())
            troop.GetComponent<TroopController>()?.EndBattle(troop.Team == winner);
        if (winner == Team.None)
            return;
        (winner == Team.Home ? _homePaper : _visitorPaper).Play();
        // After a timeout, the terrains are counted, which already lights them up.
        if (!_referee.TimedOut)
            LightTerrains(winner);
    }

    private void LightTerrains(Team winner)
    {
        var sequence = Host.Tweens.Sequence(this);
        foreach (var terrain in _referee!.State.FindByTeam<TerrainEntity>(winner))
        {
            if (terrain.GetComponent<TerrainController>() is not { } controller)
                continue;
            sequence.Call(() => controller.Highlight(TerrainDuration / 2, 1.2f));
            sequence.Wait(TerrainInterval);
            sequence.Call(() => controller.RemoveHighlight(TerrainDuration));
        }
    }
}
