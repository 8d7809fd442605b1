using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Shows the quality of the player's connection.</summary>
public sealed class ConnectionView : Element
{
    [Authored]
    private Image _status = null!;

    [Authored]
    private SceneObject _warning = null!;

    [Authored(Optional = true)]
    private Color _poor = new(1, 0, 0);

    [Authored(Optional = true)]
    private Color _middling = new(1, 0.92156863f, 0.015686275f);

    [Authored(Optional = true)]
    private Color _good = new(0, 0.5f, 0);

    [Authored(Optional = true)]
    private Color _perfect = new(0, 1, 0);

    /// <summary>The round-trip time in milliseconds, or null if it is unknown.</summary>
    public int? Ping
    {
        set
        {
            _status.Object.ActiveSelf = value != null;
            _status.Color = value switch
            {
                >= 401 => _poor,
                >= 201 => _middling,
                >= 11 => _good,
                _ => _perfect,
            };
        }
    }

    public bool WarningVisible
    {
        set => _warning.ActiveSelf = value;
    }
}
