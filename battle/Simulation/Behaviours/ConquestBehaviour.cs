using Engine.Physics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Gives a terrain to a team that has had the highest conquest weight on it for long enough.</summary>
public sealed class ConquestBehaviour : SimulationBehaviour, IVolumeListener
{
    private readonly HashSet<IConqueror> _candidates = [];
    private IConquerable _conquerable = null!;
    private Team _controllingTeam;

    public void OnEntered(Collider other)
    {
        if (other.Get<IConqueror>() is { } conqueror && _candidates.Add(conqueror))
            _controllingTeam = FindControllerTeam();
    }

    public void OnLeft(Collider other)
    {
        if (other.Get<IConqueror>() is { } conqueror && _candidates.Remove(conqueror))
            _controllingTeam = FindControllerTeam();
    }

    protected override void OnCreated() => _conquerable = Require<IConquerable>();

    protected override void OnStarted() => Require<Volume>().Radius = _conquerable.ConquestRadius;

    protected override void Simulate(float step)
    {
        var team = _controllingTeam;
        if (team == Team.None || team == _conquerable.ControllingTeam)
        {
            _conquerable.ConquestingTeam = Team.None;
            _conquerable.ConquestTime = 0;
        }
        else if (team != _conquerable.ConquestingTeam)
        {
            _conquerable.ConquestingTeam = team;
            _conquerable.ConquestTime = 0;
        }
        else
        {
            _conquerable.ConquestTime += step;
            if (_conquerable.ConquestTime < _conquerable.ConquestRequiredTime)
                return;
            _conquerable.ConquestTime = 0;
            _conquerable.ControllingTeam = team;
            _conquerable.ConquestingTeam = Team.None;
            _conquerable.OnConquer.Trigger();
        }
    }

    private Team FindControllerTeam()
    {
        var balance = new ConquestBalance();
        foreach (var candidate in _candidates)
            balance.Add(candidate);
        return balance.Team;
    }
}
