using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.View;

/// <summary>Shows the number of workers in a mine.</summary>
public sealed class WorkerBar : Component
{
    [Authored] private TeamSprite _background = null!;
    [Authored] private Text _text = null!;

    public void SetUp(Team team) => _background.Show(team);

    public void Set(int workers) => _text.Content = $"x{workers}";
}
