using System.Globalization;
using System.Runtime.CompilerServices;
using Engine;
using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform.Logging;

/// <summary>Writes log records to the host's log and raises an event so that they can be uploaded.</summary>
internal sealed class PlatformLogger : IPlatformLogger, IDisposable
{
    private const string UnhandledMessage = "Unhandled exception logged by the PlatformLogger's UnhandledExceptionEventHandler";

    private static readonly string SourceRoot = FindSourceRoot();

    private readonly EngineHost _host;
    private readonly PlatformThreading _threading;
    private readonly IPlatformIdentification _identification;
    private readonly PlatformLoggerOptions _options;
    private readonly LogFields _fields = new();
    private bool _isTerminating;

    public PlatformLogger(EngineHost host, PlatformThreading threading, IPlatformIdentification identification, PlatformLoggerOptions options)
    {
        _host = host;
        _threading = threading;
        _identification = identification;
        _options = options;
        LogLevel = options.LogLevel;
        AppDomain.CurrentDomain.UnhandledException += LogUnhandled;
    }

    /// <summary>Raised for each record that the log level lets through, on the thread that logs it.</summary>
    public event Action<LogMessage>? Logged;

    /// <summary>Identifies this run of the program in its log records.</summary>
    public static string SessionID { get; } = Guid.NewGuid().ToString();

    public PlatformLogLevel LogLevel { get; }

    public IPlatformLogger WithFields(IEnumerable<KeyValuePair<string, object?>> fields)
    {
        _fields.Set(fields);
        return this;
    }

    public void Log(PlatformLogLevel level, string message, Exception? exception, string caller, int line, string file, params object?[] objects)
    {
        if (level > LogLevel)
            return;
        var record = new LogMessage(_fields)
        {
            ClientTimestamp = _host.Settings.Clock.GetUtcNow().UtcDateTime,
            Level = level,
            Filename = ShortenPath(file),
            LineNumber = line,
            FunctionName = caller,
            ErrorMessage = exception?.Message,
            StackTrace = exception?.StackTrace,
            Message = Format(message, objects),
        };
        if (_isTerminating)
            Write(record);
        else
            _threading.Dispatch(() => Write(record));
        Logged?.Invoke(record);
    }

    public void Dispose() => AppDomain.CurrentDomain.UnhandledException -= LogUnhandled;

    /// <summary>
    /// Fills in the message's placeholders. If that fails, for example because there are too few values, the message stays
    /// unchanged: logging must never throw.
    /// </summary>
    private static string Format(string message, object?[] objects)
    {
        try
        {
            return objects.Length == 0 ? message : string.Format(CultureInfo.InvariantCulture, message, objects);
        }
        catch (Exception)
        {
            return message;
        }
    }

    private static string FindSourceRoot([CallerFilePath] string file = "") => file[..^"Core/Logging/PlatformLogger.cs".Length];

    /// <summary>Shortens a source path so that logs do not reveal where the program was built.</summary>
    private static string ShortenPath(string file) =>
        Path.ChangeExtension(file.StartsWith(SourceRoot, StringComparison.Ordinal) ? file[SourceRoot.Length..] : Path.GetFileName(file), null);

    private void Write(LogMessage record)
    {
        var document = JObject.FromObject(record);
        document["ProjectID"] = _identification.GameTokenId;
        document["BundleID"] = _identification.BundleId;
        document["ProjectVersion"] = _identification.GameVersion;
        document["PlayerID"] = _identification.Player.AccountId;
        document["SessionID"] = SessionID;
        var kind = record.Level switch
        {
            PlatformLogLevel.Fatal or PlatformLogLevel.Error => LogKind.Error,
            PlatformLogLevel.Warn => LogKind.Warning,
            _ => LogKind.Info,
        };
        _host.Log.Write(kind, _options.EnableHumanReadableOutput ? $"{record.Message}\n{document}" : document.ToString(Formatting.None));
    }

    private void LogUnhandled(object sender, UnhandledExceptionEventArgs args)
    {
        var error = args.ExceptionObject as Exception;
        // If the process is about to exit, records are written immediately, because there will be no further frame.
        _isTerminating = args.IsTerminating;
        if (_isTerminating)
            this.LogFatal(error, UnhandledMessage, "UnhandledExceptionLogger");
        this.LogError(error, UnhandledMessage, "UnhandledExceptionLogger");
    }
}
