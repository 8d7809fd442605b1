using Engine;
using Logging;

namespace Taloran.Shared.Util;

/// <summary>Sends the host's log entries and breadcrumbs, and the program's unhandled exceptions, to diagnostics services.</summary>
public static class Observability
{
    /// <summary>The prefix of the text of exceptions that terminate the program.</summary>
    public const string Fatal = "Fatal ";

    /// <summary>
    /// Raised with the text of each unhandled exception. If logged exceptions are forwarded, it is raised for them too. Any thread
    /// can raise it.
    /// </summary>
    public static event Action<string>? OnException
    {
        add => Current.OnException += value;
        remove => Current.OnException -= value;
    }

    private static Hub Current => EngineHost.Current?.Service<Hub>() ?? throw new InvalidOperationException("Observability needs a current host.");

    /// <param name="logs">The kinds of log entries to forward.</param>
    /// <param name="services">The services that receive them.</param>
    public static void Initialize(IEnumerable<LogKind> logs, params IObservabilityService[] services) => Current.Initialize([.. logs], services);

    public static void SetSessionProperty(string key, string value) =>
        Current.ForEachService(service => service.SetSessionProperty(key, value, permanent: false));

    public static void SetUserId(string accountId) => Current.ForEachService(service => service.SetUserId(accountId));

    public static void LogBreadcrumb(string text) => Current.ForEachService(service => service.LogBreadcrumb(text));

    private sealed class Hub : IDisposable
    {
        private readonly Log _log = Log.Current;
        private HashSet<LogKind> _forwardedKinds = [];
        private IObservabilityService[] _services = [];

        public event Action<string>? OnException;

        public void Initialize(HashSet<LogKind> logs, IObservabilityService[] services)
        {
            _forwardedKinds = logs;
            _services = services;
            foreach (var service in services)
                service.Initialize(SetupCallbacks);
            SetupCallbacks();
        }

        public void ForEachService(Action<IObservabilityService> action)
        {
            foreach (var service in _services)
                action(service);
        }

        public void Dispose()
        {
            _log.Received -= OnEngineLog;
            _log.ReceivedOffThread -= OnEngineLog;
            AppDomain.CurrentDomain.UnhandledException -= OnUnhandledException;
        }

        /// <summary>Idempotent: called by <see cref="Initialize"/>, and again by each service when it is ready.</summary>
        private void SetupCallbacks()
        {
            Dispose();
            _log.Received += OnEngineLog;
            _log.ReceivedOffThread += OnEngineLog;
            AppDomain.CurrentDomain.UnhandledException += OnUnhandledException;
        }

        private void OnEngineLog(LogEntry entry)
        {
            if (!_forwardedKinds.Contains(entry.Kind))
                return;
            ForEachService(service => service.LogBreadcrumb(entry.Text));
            if (entry.Kind == LogKind.Exception)
                OnException?.Invoke(entry.Text);
        }

        private void OnUnhandledException(object sender, UnhandledExceptionEventArgs args)
        {
            var error = (Exception)args.ExceptionObject;
            var text = $"{(args.IsTerminating ? Fatal : "")}Unhandled exception: {error.Message}\n{error.StackTrace}";
            ForEachService(service => service.LogBreadcrumb(text));
            OnException?.Invoke(text);
        }
    }
}
