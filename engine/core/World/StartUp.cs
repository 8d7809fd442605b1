namespace Engine.Services;

/// <summary>When in the start of a program something runs.</summary>
public enum StartUpPhase
{
    /// <summary>First of all: parts of the program make themselves known to each other.</summary>
    Registration,

    /// <summary>Before the first scene is there; objects can be created already.</summary>
    BeforeScene,

    /// <summary>When the first scene has been created and none of its components has started.</summary>
    AfterScene,
}

/// <summary>Collects what runs once at the start of a program, and runs it in order.</summary>
public sealed class StartUp
{
    private readonly EngineHost _host;
    private readonly List<Action>[] _hooks = [[], [], []];
    private int _currentPhase = -1;

    internal StartUp(EngineHost host) => _host = host;

    /// <summary>Runs something in a phase, after what was added to the same phase before.</summary>
    public void On(StartUpPhase phase, Action hook)
    {
        if ((int)phase < _currentPhase)
            throw new InvalidOperationException($"The phase {phase} of the start is over.");
        _hooks[(int)phase].Add(hook);
    }

    /// <summary>Starts the program; an error in one hook is logged and does not keep the others from running.</summary>
    public void Run(Action openFirstScene)
    {
        if (_currentPhase >= 0)
            throw new InvalidOperationException("The program has been started already.");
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
        // A hook may add others to its own phase.
        for (var i = 0; i < hooks.Count; i++)
            _host.Raise(hooks[i], phase);
    }
}
