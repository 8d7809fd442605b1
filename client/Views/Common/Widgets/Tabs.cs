using Engine.Content;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>A row of tabs, one of which is selected.</summary>
public sealed class Tabs : Element
{
    /// <summary>The tabs as they look when they are not selected.</summary>
    [Authored]
    private Button[] _idle = [];

    /// <summary>The tabs as they look when they are selected. Only one of them is shown at a time.</summary>
    [Authored]
    private SceneObject[] _active = [];

    /// <summary>Raised with the index of a clicked tab.</summary>
    public event Action<int>? Chosen;

    /// <param name="alone">Whether to hide the other tabs.</param>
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
