using System.Collections;
using Engine.Scenes;
using Logging;

namespace Engine.Tests.Loop;

public sealed class RoutineTests
{
    private readonly EngineHost _host = new(new HostSettings { Log = new Log(null) });
    private readonly List<string> _log = [];
    private readonly Component _owner;

    public RoutineTests()
    {
        _host.Log.Received += entry => _log.Add(entry.Text);
        _owner = _host.Create("Owner").Add<Owner>();
    }

    [Fact]
    public void Coroutine_waits_for_a_yielded_task_or_delay_or_another_coroutine()
    {
        var answer = new TaskCompletionSource();
        _owner.StartRoutine(Steps());

        Advance(2);
        Assert.Equal(["begin"], _log);
        answer.SetResult();
        Advance(1);
        Assert.Equal("answered", _log[^1]);
        Advance(4);
        Assert.Equal("answered", _log[^1]);
        Advance(1);
        Assert.Equal("half a second", _log[^1]);
        Advance(3);
        Assert.Equal("other ended", _log[^1]);

        IEnumerator Steps()
        {
            _log.Add("begin");
            yield return answer.Task;
            _log.Add("answered");
            yield return 0.5f;
            _log.Add("half a second");
            yield return _owner.StartRoutine(Other());
            _log.Add("other ended");
        }

        static IEnumerator Other()
        {
            yield return null;
            yield return null;
        }
    }

    [Fact]
    public void Coroutine_that_ends_early_still_runs_its_finally_blocks()
    {
        var stopped = _owner.StartRoutine(Tidy("stopped", null));
        _owner.StartRoutine(Tidy("failed", Task.FromException(new InvalidDataException("bad"))));
        _owner.StartRoutine(Tidy("cancelled", Task.FromCanceled(new CancellationToken(true))));
        var outer = _owner.StartRoutine(Outer());
        _owner.StartRoutine(Tidy("left", new TaskCompletionSource().Task));

        stopped.Stop();
        outer.Stop();
        Assert.Equal(["stopped inner", "stopped", "inner inner", "inner", "outer"], _log);
        _log.Clear();
        Advance(1);
        Assert.Equal(["InvalidDataException: bad", "failed inner", "failed", "cancelled inner", "cancelled"], _log);
        _log.Clear();
        _host.Dispose();
        Assert.Equal(["left inner", "left"], _log);

        IEnumerator Tidy(string name, object? wait)
        {
            try
            {
                yield return Inner();
            }
            finally
            {
                _log.Add(name);
            }

            IEnumerator Inner()
            {
                try
                {
                    yield return wait;
                    yield return new TaskCompletionSource().Task;
                }
                finally
                {
                    _log.Add($"{name} inner");
                }
            }
        }

        IEnumerator Outer()
        {
            try
            {
                yield return Tidy("inner", null);
            }
            finally
            {
                _log.Add("outer");
            }
        }
    }

    private void Advance(int frames)
    {
        for (var i = 0; i < frames; i++)
            _host.Advance(0.1);
    }

    private sealed class Owner : Component;
}
