/*
 * Drives an EngineHost through start-up, pausing, quitting, phone calls and scene searches, and
 * compares what happened with an expected list. Log entries, event handlers and EventRecorder
 * components append to the same _events list, so one assertion checks the order across these
 * sources. Tests move time on with Advance, which also triggers work that was put off, such as
 * OnStarted or messages from phone code. xUnit creates an instance of the class for each test
 * case, so the constructor and Dispose give every case its own host.
 */
using Engine.Phone;
using Engine.Scenes;
using Engine.Services;
using Logging;

namespace Engine.Tests;

public sealed class ApplicationTests : IDisposable
{
    private readonly EngineHost _host;
    private readonly DelayedWebClient _web = new();
    private readonly List<string> _events = [];

    public ApplicationTests()
    {
        _host = new EngineHost(new HostSettings { Log = new Log(null), Web = _web });
        // Logged text lands in the list too, so an exact comparison also fails on an unexpected
        // log entry.
        _host.Log.Received += entry => _events.Add(entry.Text);
    }

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Start_up_phases_run_in_order_even_if_a_hook_throws()
    {
        // The hooks are added against the order of their phases, so only the phase can explain the
        // expected order. Within BeforeScene the throwing hook comes first, to show that the next
        // one still runs.
        _host.StartUp.On(StartUpPhase.AfterScene, () => _events.Add("after"));
        _host.StartUp.On(StartUpPhase.BeforeScene, () => throw new InvalidOperationException("broken"));
        _host.StartUp.On(StartUpPhase.BeforeScene, () => _events.Add("before"));
        _host.StartUp.On(StartUpPhase.Registration, () => _events.Add("registration"));

        // The scene is built between BeforeScene and AfterScene. "created" is recorded while Build
        // adds the component, but "started" needs the Advance below.
        _host.StartUp.Run(() => _host.Build("Start", root => root.Add(new EventRecorder(_events))));
        _host.Advance(0.01);

        Assert.Equal(["registration", "InvalidOperationException: broken", "before", "created", "after", "started"], _events);
        // Start-up can run only once per host; a second Run throws even with nothing to build.
        Assert.Throws<InvalidOperationException>(() => _host.StartUp.Run(() => { }));
    }

    [Fact]
    public void Repeated_pauses_are_reported_once_and_quitting_counts_as_a_pause()
    {
        _host.Create("Recorder").Add(new EventRecorder(_events));
        _host.Application.Paused += paused => _events.Add($"event {paused}");
        _host.Application.SetPaused(true);
        // The state does not change here, so neither the component hook nor the event may add an
        // entry.
        _host.Application.SetPaused(true);
        _host.Application.SetPaused(false);
        _host.Application.SetFocused(false);
        Assert.Equal(["created", "paused True", "event True", "paused False", "event False", "focus False"], _events);

        _events.Clear();
        // The game is not paused at this point, so Quit first reports a pause and then the
        // quitting.
        _host.Application.Quit();
        Assert.Equal(["paused True", "event True", "quitting"], _events);
    }

    [Fact]
    public void Exit_waits_for_web_requests_that_are_sent_while_quitting()
    {
        // The request begins inside the Quitting event, so the wait has to include requests that
        // did not exist when Quit was called.
        _host.Application.Quitting += () => _host.Web.Send(new WebRequest("PUT", new Uri("http://example.com")));
        _host.Application.Quit();
        // One second stays below the two-second limit, so only the pending request can explain
        // that Ended is still false.
        _host.Advance(1);
        Assert.False(_host.Application.Ended);
        _web.Response.SetResult(new WebResponse(200, [], null));
        _host.Advance(0.01);
        Assert.True(_host.Application.Ended);
    }

    /// <summary>
    /// The language is the part before the first separator; script, encoding and variant are
    /// skipped, as in "sr-Latn-RS", which gives sr and RS. A numeric region such as 419 counts as
    /// unknown, and "C" falls back to English. In the last row the region comes from the money
    /// locale, DE, and not from the US of the message locale.
    /// </summary>
    [Theory]
    [InlineData("en_GB.UTF-8", "en", "GB")]
    [InlineData("ca_ES@valencia", "ca", "ES")]
    [InlineData("de-DE_phoneb", "de", "DE")]
    [InlineData("sr-Latn-RS", "sr", "RS")]
    [InlineData("fil_PH", "fil", "PH")]
    [InlineData("es_419", "es", Region.Unknown)]
    [InlineData("de", "de", Region.Unknown)]
    [InlineData("C.UTF-8", "en", Region.Unknown)]
    [InlineData("en_US.UTF-8", "en", "DE", "de_DE.UTF-8")]
    public void System_language_and_region_are_read_again_when_the_game_pauses(string locale, string language, string region, string? money = null)
    {
        if (OperatingSystem.IsWindows())
            return;
        // By the POSIX rules LC_ALL overrides the other two variables, so it must be unset for
        // them to count.
        Environment.SetEnvironmentVariable("LC_ALL", null);
        Environment.SetEnvironmentVariable("LC_MESSAGES", locale);
        Environment.SetEnvironmentVariable("LC_MONETARY", money ?? locale);
        // The host was created before the variables were set, so matching values show that they
        // were read again before this event was raised.
        _host.Application.Paused += _ => _events.Add($"{Region.Locale} {Region.Id}");

        _host.Application.SetPaused(true);

        Assert.Equal([$"{language} {region}"], _events);
    }

    [Fact]
    public void Pending_web_request_delays_the_exit_by_two_seconds_at_most()
    {
        _host.Web.Send(new WebRequest("GET", new Uri("http://example.com")));
        _host.Application.Quit();
        // The client never answers here. 1.9 seconds are within the limit, and 1.9 + 0.2 = 2.1
        // seconds are past it.
        _host.Advance(1.9);
        Assert.False(_host.Application.Ended);
        _host.Advance(0.2);
        Assert.True(_host.Application.Ended);
    }

    [Fact]
    public async Task Native_phone_code_returns_results_and_sends_messages_to_scene_objects()
    {
        _host.Phone.Register("com.example.Device", new Device(_host));
        _host.Create("Listener").Add(new EventRecorder(_events));
        // Drops "created"; "started" follows only with the first Advance.
        _events.Clear();

        Assert.Equal("Desk", _host.Phone.Call<string>("com.example.Device", "getModel"));
        // Method names are matched although their first letter differs in case, and the int
        // arguments are converted to the long parameters.
        Assert.Equal(5L, _host.Phone.Call<long>("com.example.Device", "add", 2, 3));
        Assert.Throws<MissingMethodException>(() => _host.Phone.Call("com.example.Device", "vibrate"));
        Assert.Throws<MissingPhoneClassException>(() => _host.Phone.Call("com.example.Camera", "shoot"));

        // The call runs on a pool thread. Its messages are held back until the host advances, so
        // the list is still empty right after it.
        await Task.Run(() => _host.Phone.Call("com.example.Device", "buy", "gems"));
        Assert.Empty(_events);
        _host.Advance(0.01);
        Assert.Equal(["started", "bought gems", "The message Fall is for 'Nobody', which does not exist."], _events);
    }

    [Fact]
    public void Searching_scenes_by_type_or_name_finds_only_active_objects()
    {
        // The object lives in a second scene, so the searches below must cover more than one
        // scene.
        var sleeper = _host.Create("Sleeper", _host.GetScene("Other"));
        sleeper.Add(new EventRecorder(_events));
        sleeper.ActiveSelf = false;
        Assert.Null(_host.Find<EventRecorder>());
        Assert.Null(_host.Find("Sleeper"));

        sleeper.ActiveSelf = true;
        var recorder = _host.Find<EventRecorder>()!;
        Assert.Same(sleeper, _host.Find("Sleeper"));

        sleeper.Remove(recorder);
        // Remove destroys the component at once, without an Advance. For lack of an Advance,
        // "started" is missing from the list below as well.
        Assert.Equal((null, true), (_host.Find<EventRecorder>(), recorder.Destroyed));
        Assert.Equal(["created", "destroyed"], _events);
        sleeper.DestroyNow();
        Assert.Null(_host.Find("Sleeper"));
    }

    [Fact]
    public void Exception_in_OnCreated_is_thrown_by_Add_but_only_logged_by_Build()
    {
        var target = _host.Create("Target");

        Assert.Throws<InvalidOperationException>(() => target.Add<Broken>());
        // The exception reaches the caller, yet the component stays attached and running.
        Assert.True(_host.Find<Broken>()!.Running);

        _host.Build("Built", static built => built.Add<Broken>());
        // A single entry shows that the exception thrown by Add was not logged as well.
        Assert.Equal(["InvalidOperationException: broken"], _events);
    }

    private sealed class Broken : Component
    {
        protected override void OnCreated() => throw new InvalidOperationException("broken");
    }

    private sealed class EventRecorder(List<string> events) : Component
    {
        /// <summary>
        /// Has to be public with one string parameter, because Device reaches it by name through
        /// Phone.Send.
        /// </summary>
        public void Bought(string what) => events.Add($"bought {what}");

        protected override void OnCreated() => events.Add("created");

        protected override void OnStarted() => events.Add("started");

        protected override void OnPaused(bool paused) => events.Add($"paused {paused}");

        protected override void OnFocusChanged(bool focused) => events.Add($"focus {focused}");

        protected override void OnQuitting() => events.Add("quitting");

        protected override void OnDestroyed() => events.Add("destroyed");
    }

    private sealed class Device(EngineHost host)
    {
        public static string GetModel() => "Desk";

        public static long Add(long a, long b) => a + b;

        /// <summary>
        /// Sends one message to an object that exists and one to an object that does not; the
        /// second ends up as a log entry.
        /// </summary>
        public void Buy(string what)
        {
            host.Phone.Send("Listener", nameof(EventRecorder.Bought), what);
            host.Phone.Send("Nobody", "Fall", "");
        }
    }

    private sealed class DelayedWebClient : IWebClient
    {
        /// <summary>
        /// Shared by all requests of this client: setting the result completes each of them, and it
        /// can be set only once.
        /// </summary>
        public TaskCompletionSource<WebResponse> Response { get; } = new();

        public Task<WebResponse> Send(WebRequest request, CancellationToken token = default) => Response.Task;
    }
}
