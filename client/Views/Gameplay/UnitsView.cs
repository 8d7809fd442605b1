using Engine.Content;
using Engine.Interface;
using Taloran.Client.Game.Animators;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Gameplay;

/// <summary>How many troops the player has and may have.</summary>
public sealed class UnitsView : Element
{
    [Authored]
    private Text _counter = null!;

    [Authored]
    private Text _limit = null!;

    [Authored]
    private Image _full = null!;

    /// <summary>What stands on this in wide windows, and sinks without it.</summary>
    [Authored]
    private Wide[] _above = [];

    /// <summary>By how much.</summary>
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

    /// <summary>Tells that there is no room for more.</summary>
    public void Highlight() => _full.FadeHighlight();
}
