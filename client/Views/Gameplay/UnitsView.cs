using Engine.Content;
using Engine.Interface;
using Taloran.Client.Game.Animators;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Shows the player's number of troops and the maximum.</summary>
public sealed class UnitsView : Element
{
    [Authored]
    private Text _counter = null!;

    [Authored]
    private Text _limit = null!;

    [Authored]
    private Image _full = null!;

    /// <summary>The elements that move down when this one is hidden in a wide window.</summary>
    [Authored]
    private Wide[] _above = [];

    /// <summary>How far the elements in <see cref="_above"/> move.</summary>
    [Authored]
    private float _height;

    public bool Visible
    {
        set
        {
            if (value == Object.ActiveSelf)
                return;
            Object.ActiveSelf = value;
            foreach (var part in _above)
                part.Raise(value ? _height : -_height);
        }
    }

    public int Count
    {
        set => _counter.ShowNumber(value);
    }

    public int Limit
    {
        set => _limit.Content = $"/{value}";
    }

    /// <summary>Shows that the player has the maximum number of troops.</summary>
    public void Highlight() => _full.FadeHighlight();
}
