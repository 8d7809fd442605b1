using Engine;
using Engine.Loop;

namespace Qel;

/// <summary>A string that is stored on the device. It can be changed, but not cleared.</summary>
public sealed class PlayerInfo(string key)
{
    private readonly EngineHost _host = EngineHost.Current!;

    public event Action? Changed;

    /// <summary>The key under which the string is stored.</summary>
    public string Key => key;

    /// <summary>The string, which is empty until it has been set.</summary>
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
