using Engine;
using Engine.Loop;

namespace Qel;

/// <summary>A text that the machine remembers; it can be changed but not taken away.</summary>
public sealed class PlayerInfo(string key)
{
    private readonly EngineHost _host = EngineHost.Current!;

    public event Action? Changed;

    /// <summary>The name under which the machine remembers it.</summary>
    public string Key => key;

    /// <summary>The text, empty while there is none.</summary>
    public string Info
    {
        get => _host.Preferences.Get(key);
        set
        {
            if (string.IsNullOrEmpty(value) || value == Info)
                return;
            _host.Preferences.Set(key, value);
            _host.Preferences.Save();
            Changed.Raise();
        }
    }

    public bool InfoAsBool
    {
        get => Info == bool.TrueString;
        set => Info = value.ToString();
    }
}
