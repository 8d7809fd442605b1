using Engine;
using Logging;
using Taloran.Shared.Util;

namespace Taloran.Battle.Tests.Util;

public sealed class HostUtilTests : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings { Log = new Log(null) });

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Delayed_callback_runs_on_time_unless_it_is_cancelled()
    {
        var runs = new List<string>();
        using var cancellation = new CancellationTokenSource();
        using (_host.Enter())
        {
            _ = AsyncUtils.DelayAsyncAction(() => runs.Add("kept"), 0.25f);
            _ = AsyncUtils.DelayAsyncAction(() => runs.Add("cancelled"), 0.25f, cancellation.Token);
        }

        _host.Advance(0.2);
        cancellation.Cancel();
        Assert.Empty(runs);
        _host.Advance(0.1);
        _host.Advance(0.1);

        Assert.Equal(["kept"], runs);
    }

    [Fact]
    public void Diagnostics_report_each_error_once_and_none_from_other_game_instances()
    {
        var (service, errors) = (new Recorder(), new List<string>());
        using (_host.Enter())
        {
            Observability.Initialize([LogKind.Error, LogKind.Exception], service);
            Observability.OnException += errors.Add;
            Logger.LogInfo("Any", "nothing special");
            Logger.LogError("Any", "odd");
        }
        _host.Report(new InvalidOperationException("broken"));
        using (var other = new EngineHost(new HostSettings { Log = new Log(null) }))
            other.Report(new InvalidOperationException("elsewhere"));

        Assert.Equal(["[Any]: <ERROR> odd", "InvalidOperationException: broken"], service.Breadcrumbs);
        Assert.Equal(["InvalidOperationException: broken"], errors);
    }

    private sealed class Recorder : IObservabilityService
    {
        public List<string> Breadcrumbs { get; } = [];

        public void Initialize(Action onComplete) => onComplete();

        public void SetUserId(string userId)
        {
        }

        public void SetSessionProperty(string property, string value, bool permanent)
        {
        }

        public void LogBreadcrumb(string message) => Breadcrumbs.Add(message);
    }
}
