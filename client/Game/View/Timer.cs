using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.View;

/// <summary>Shows progress on a dial and, optionally, the remaining seconds.</summary>
public sealed class Timer : Component
{
    [Authored] private SpriteRenderer _fill = null!;
    [Authored(Optional = true)] private Text? _amount = null;

    private int _shown = -1;

    public void SetUp(Team team) => _fill.Color = team.Color();

    /// <summary>Shows the progress, from 0 to 1.</summary>
    public void SetTime(float progress) => _fill.FillAmount = progress;

    public void SetAmount(int amount)
    {
        if (_amount == null || _shown == amount)
            return;
        _shown = amount;
        _amount.Content = $"{amount}";
    }
}
