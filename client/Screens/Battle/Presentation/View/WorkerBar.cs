using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Game.View;

/// <summary>Shows how many workers a mine has.</summary>
public sealed class WorkerBar : Component
{
    [Authored] private Text _text = null!;

    public void Set(int workers) => _text.Content = $"x{workers}";
}
