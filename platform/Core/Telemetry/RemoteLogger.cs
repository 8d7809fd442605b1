using System.Collections.Concurrent;
using System.Text;
using Engine.Loop;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.ApplicationEvents;
using Orvalis.Platform.Logging;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Telemetry;

/// <summary>Uploads the platform's log records in batches.</summary>
internal sealed class RemoteLogger : IDisposable
{
    // The collector expects the document as ASCII, packed into a Base64 string.
    private static readonly Endpoint<string, object> Upload = Endpoint.Post<string, object>("/v1/flush", static document => Encoding.ASCII.GetBytes(document));

    private static readonly JsonSerializerSettings SnakeCase = new()
    {
        ContractResolver = new DefaultContractResolver { NamingStrategy = new SnakeCaseNamingStrategy() },
    };

    private readonly ConcurrentQueue<LogMessage> _queue = [];
    private readonly PlatformLogger _logger;
    private readonly IPlatformIdentification _identification;
    private readonly ServiceClient _service;
    private readonly FlushLoop _loop;

    public RemoteLogger(
        PlatformLogger logger,
        IPlatformIdentification identification,
        IPlatformNetworking networking,
        PlatformApplicationEvents events,
        TimeProvider clock,
        int interval)
    {
        _logger = logger;
        _identification = identification;
        _service = new ServiceClient(networking, PlatformServiceHosts.RemoteLoggingHost);
        logger.Logged += _queue.Enqueue;
        _loop = new FlushLoop(events, clock, () => interval * 1000, Flush);
    }

    public void Dispose()
    {
        _logger.Logged -= _queue.Enqueue;
        _loop.Dispose();
    }

    private void Flush()
    {
        var batch = new List<LogMessage>();
        while (_queue.TryDequeue(out var record))
            batch.Add(record);
        if (batch.Count == 0)
            return;
        _service.Send(Upload, JsonConvert.SerializeObject(new Body(_identification, batch), SnakeCase)).Detach();
    }

    private sealed class Body(IPlatformIdentification identification, IReadOnlyList<LogMessage> messages)
    {
        public string? DeviceId => null;

        public string? DeviceModel => null;

        public string? OsVersion => null;

        public string? Locale => null;

        public string? Timezone => null;

        public bool IsSmart => false;

        public string? SdkVersion => null;

        public string ProjectId => identification.GameTokenId;

        public string ProjectName => identification.BundleId;

        public string ProjectVersion => identification.GameVersion;

        public string SessionId => PlatformLogger.SessionID;

        public IReadOnlyList<LogMessage> Messages => messages;
    }
}
