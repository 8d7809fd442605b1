namespace Engine.Services;

/// <summary>The phases in which a program starts.</summary>
public enum StartUpPhase
{
    /// <summary>The first phase, in which parts of the program register with each other.</summary>
    Registration,

    /// <summary>Before the first scene is opened. Objects can already be created.</summary>
    BeforeScene,

    /// <summary>After the first scene has been opened, but before any of its components has started.</summary>
    AfterScene,
}

/// <summary>Runs code once when the program starts, in a defined order.</summary>
public sealed class StartUp
{
    private readonly EngineHost _host;
    private readonly List<Action>[] _hooks = [[], [], []];
    private int _currentPhase = -1;

    internal StartUp(EngineHost host) => _host = host;

    /// <summary>Runs code in a phase, after everything that was added to the same phase before.</summary>
    public void On(StartUpPhase phase, Action hook)
    {
        if ((int)phase < _currentPhase)
            throw new InvalidOperationException($"The start-up phase {phase} is already over.");
        _hooks[(int)phase].Add(hook);
    }

    /// <summary>Starts the program. If a hook throws, the error is logged and the other hooks still run.</summary>
    public void Run(Action openFirstScene)
    {
        if (_currentPhase >= 0)
            throw new InvalidOperationException("The program has already been started.");
        using var _ = _host.Enter();
        Run(StartUpPhase.Registration);
        Run(StartUpPhase.BeforeScene);
        openFirstScene();
        Run(StartUpPhase.AfterScene);
    }

    private void Run(StartUpPhase phase)
    {
        _currentPhase = (int)phase;
        var hooks = _hooks[_currentPhase];
        // A hook can add more hooks to its own phase.
        for (var i = 0; i < hooks.Count; i++)
            _host.Raise(hooks[i], phase);
    }
}
