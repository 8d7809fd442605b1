using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Controllers;

/// <summary>
/// Shows the progress of a conquest: the conqueror's colour moves clockwise around the terrain, starting at the top.
/// </summary>
public sealed class ConquestRing : Component
{
    // The distance from the terrain's centre to the middle of the coloured band.
    private const float Radius = 1.63f;

    // How long a full ring takes to disappear after a conquest is abandoned, in seconds.
    private const float RetreatTime = 0.4f;

    [Authored] private SpriteRenderer _ring = null!;
    [Authored] private AssetsByPrefix<Sprite> _rings = null!;
    [Authored] private SceneObject _start = null!;
    [Authored] private SceneObject _end = null!;

    private TerrainController _controller = null!;
    private TerrainEntity _terrain = null!;
    private Team _team;
    private float _progress;

    protected override void OnCreated()
    {
        _controller = Object.GetAbove<TerrainController>()!;
        _terrain = _controller.Require<TerrainEntity>();
    }

    protected override void OnFrame()
    {
        var conqueror = FindConqueror();
        var change = Host.FrameTime * _terrain.Timeline.TimeScale;
        if (conqueror != Team.None && (conqueror == _team || _progress <= 0))
            (_team, _progress) = (conqueror, Math.Min(_progress + change / _terrain.ConquestRequiredTime, 1));
        else
            _progress = _team == _terrain.ControllingTeam ? 0 : Math.Max(_progress - change / RetreatTime, 0);
        Show();
    }

    // Calculates the conqueror because the simulation does not send the terrain's ConquestingTeam.
    private Team FindConqueror()
    {
        var balance = new ConquestBalance();
        foreach (var conqueror in _terrain.State.Get<IConqueror>())
        {
            if (conqueror is IPositionable positioned
                && Vector3.DistanceSquared(positioned.Position, _terrain.Position) < _terrain.ConquestRadius * _terrain.ConquestRadius)
                balance.Add(conqueror);
        }
        return balance.Team == _terrain.ControllingTeam ? Team.None : balance.Team;
    }

    private void Show()
    {
        // Progress continues under the fog so that it is right when the fog clears.
        var shown = _progress > 0 && _controller.Visible;
        _ring.Enabled = _start.ActiveSelf = _end.ActiveSelf = shown;
        if (!shown)
            return;
        _ring.Sprite = _rings[_team.GetSpriteName()];
        _ring.FillAmount = _progress;
        var (sin, cos) = MathF.SinCos(_progress * MathF.Tau);
        _start.LocalPosition = new Vector3(0, 0, Radius);
        _end.LocalPosition = new Vector3(sin, 0, cos) * Radius;
    }
}
