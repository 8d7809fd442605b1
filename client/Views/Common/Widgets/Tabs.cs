using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Lets players turn from board to board.</summary>
public sealed class Tabs : Element
{
    /// <summary>The tabs as they stand behind their board.</summary>
    [Authored]
    private Button[] _idle = [];

    /// <summary>The same tabs as the open board's stands before it.</summary>
    [Authored]
    private SceneObject[] _active = [];

    /// <summary>Raised with the number of the tab that was touched.</summary>
    public event Action<int>? Chosen;

    /// <param name="alone">Whether there is no other board to turn to.</param>
    public void Show(int open, bool alone = false)
    {
        for (var i = 0; i < _idle.Length; i++)
            (_idle[i].Object.ActiveSelf, _active[i].ActiveSelf) = (i != open && !alone, i == open);
    }

    protected override void OnCreated()
    {
        for (var i = 0; i < _idle.Length; i++)
        {
            var number = i;
            _idle[i].Clicked += () => Chosen?.Invoke(number);
        }
    }
}
