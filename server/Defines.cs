using System.Globalization;

namespace Taloran.Server;

/// <summary>The server's settings, read once from environment variables. The constructor throws if a value is invalid.</summary>
public sealed class Defines
{
    private readonly Func<string, string?> _variables;

    /// <param name="variables">Returns the value of a variable, or null if it is not set.</param>
    public Defines(Func<string, string?> variables)
    {
        _variables = variables;
        Stack = GetString("STACK", "default");
        ServerId = GetString("SERVER_ID", Environment.MachineName);
        DefaultHost = GetString("DEFAULT_HOST", "localhost");
        UseCorvane = GetBool("CORVANE", false);
        CorvaneUrl = GetString("CORVANE_URL", "http://localhost:9004");
        MatchmakerUrl = GetString("MATCHMAKER_URL", $"http://{DefaultHost}:9003");
        EtcdUrl = GetString("ETCD_URL", $"http://{DefaultHost}:2379");
        EtcdPrefix = GetString("ETCD_PREFIX", "brambletaloran/");
        NatsUrl = GetString("NATS_URL", $"nats://{DefaultHost}:4222");
        RoomHost = GetString("ROOM_HOST", "localhost");
        RoomPort = GetInt("ROOM_PORT", 7788);
        JoinTimeout = GetInt("JOIN_TIMEOUT", 8000);
        ShutdownDelay = GetInt("SHUTDOWN_DELAY", 10000);
        PingInterval = GetInt("PING_INTERVAL", 40000);
        StatsdEnabled = GetBool("STATSD_ENABLED", false);
        StatsdHost = GetString("STATSD_HOST", "localhost");
        StatsdPort = GetInt("STATSD_PORT", 8125);
        StatsdPrefix = GetString("STATSD_PREFIX", "server.");
        CheatsEnabled = GetBool("CHEATS_ENABLED", false);
    }

    /// <summary>The group of servers that this one works with.</summary>
    public string Stack { get; }

    public string ServerId { get; }

    /// <summary>The default host of the matchmaker, etcd and NATS.</summary>
    public string DefaultHost { get; }

    public bool UseCorvane { get; }

    public string CorvaneUrl { get; }

    public string MatchmakerUrl { get; }

    public string EtcdUrl { get; }

    public string EtcdPrefix { get; }

    public string NatsUrl { get; }

    /// <summary>The host name that players use to connect to this server.</summary>
    public string RoomHost { get; }

    public int RoomPort { get; }

    /// <summary>How long players have to join, in milliseconds.</summary>
    public int JoinTimeout { get; }

    /// <summary>The time from the end of a battle until its connections are closed, in milliseconds.</summary>
    public int ShutdownDelay { get; }

    public int PingInterval { get; }

    public bool StatsdEnabled { get; }

    public string StatsdHost { get; }

    public int StatsdPort { get; }

    public string StatsdPrefix { get; }

    /// <summary>Whether to accept the cheats that let developers end a battle.</summary>
    public bool CheatsEnabled { get; }

    public string GetString(string variable, string defaultValue) => _variables(variable) ?? defaultValue;

    public int GetInt(string variable, int defaultValue) => Parse(
        variable, defaultValue, "a whole number", static (text, out value) =>
            int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value));

    public bool GetBool(string variable, bool defaultValue) => Parse(variable, defaultValue, "true or false", bool.TryParse);

    private delegate bool TryParse<T>(string text, out T value);

    private T Parse<T>(string variable, T defaultValue, string expected, TryParse<T> tryParse)
    {
        if (_variables(variable) is not { } text)
            return defaultValue;
        return tryParse(text, out var value) ? value : throw new FormatException($"The variable {variable} must be {expected}, not '{text}'.");
    }
}
