using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Game.Input;

/// <summary>A button for one of the quick messages that players can send each other.</summary>
public sealed class IngameMessageOptionController : Element
{
    [Authored]
    private Text _label = null!;

    public event Action<IngameMessage>? OnClick;

    public IngameMessage Message
    {
        get;
        set
        {
            field = value;
            _label.Content = value.Content();
        }
    }

    public void Clicked() => OnClick?.Invoke(Message);
}
