using System.Numerics;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>
/// Plays the clips of a <see cref="StateMachine"/> on this object and its descendants. While the animator is disabled, the objects
/// keep their pose.
/// </summary>
public sealed class Animator : Component
{
    private readonly Dictionary<string, float> _parameters = [];
    private readonly HashSet<string> _triggers = [];
    private ClipPlayer? _player;
    private AnimationState? _state;
    private double _time;

    /// <summary>The state machine that decides which clips play. Setting it restarts the animation from the first state.</summary>
    public StateMachine? Machine
    {
        get;
        set
        {
            field = value;
            _state = null;
        }
    }

    /// <summary>The playback speed; 1 is normal.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The name of the current state. Empty until the first frame after <see cref="Machine"/> was set.</summary>
    public string State => _state?.Name ?? "";

    public Clip? Clip { get; private set; }

    /// <summary>Raised with the name of a state when it begins.</summary>
    public event Action<string>? Entered;

    /// <summary>Raised with the name of the old state when a transition leaves it.</summary>
    public event Action<string>? Left;

    public void Set(string parameter, float value) => _parameters[parameter] = value;

    public void Set(string parameter, bool value) => Set(parameter, value ? 1 : 0);

    /// <summary>Sets a parameter to 1 until a transition has used it.</summary>
    public void Trigger(string parameter)
    {
        Set(parameter, 1);
        _triggers.Add(parameter);
    }

    protected internal override void OnAnimate()
    {
        if (Machine == null)
            return;
        if (_state == null)
            Enter(Machine.States[0]);
        else
            _time += Host.FrameTime * Speed;
        foreach (var transition in Machine.Transitions)
        {
            if (!CanFollow(transition))
                continue;
            Follow(transition);
            break;
        }
        Show();
    }

    // A separate method: inside OnAnimate, the lambda would allocate memory in every frame.
    private void Follow(AnimationTransition transition)
    {
        foreach (var condition in transition.When)
        {
            if (_triggers.Remove(condition.Parameter))
                Set(condition.Parameter, 0);
        }
        Left?.Invoke(State);
        Enter(Array.Find(Machine!.States, s => s.Name == transition.To)!);
    }

    private bool CanFollow(AnimationTransition transition)
    {
        if (transition.From.Length == 0 ? transition.To == State : transition.From != State)
            return false;
        if (transition.AtEnd && _time < Clip?.Length)
            return false;
        foreach (var condition in transition.When)
        {
            if (!condition.Holds(Read(condition.Parameter)))
                return false;
        }
        return true;
    }

    private void Enter(AnimationState state)
    {
        _state = state;
        Clip = Choose(state);
        _time = Clip == null ? 0 : Read(state.Offset) * Clip.Length;
        Entered?.Invoke(state.Name);
    }

    private void Show()
    {
        Clip = Choose(_state!);
        if (Clip == null)
            return;
        var time = (float)(_state!.Loops ? _time % Clip.Length : Math.Min(_time, Clip.Length));
        (_player ??= new ClipPlayer(Object)).Show(Clip, time);
    }

    private Clip? Choose(AnimationState state)
    {
        var clips = state.Clips;
        if (clips.Length < 2)
            return clips.Length == 0 ? null : clips[0].Clip;
        var direction = new Vector2(Read(state.DirectionX), Read(state.DirectionY));
        var (best, bestMatch) = (clips[0], float.NegativeInfinity);
        foreach (var clip in clips)
        {
            var match = Vector2.Dot(direction, clip.Direction) / clip.Direction.Length();
            if (match > bestMatch)
                (best, bestMatch) = (clip, match);
        }
        return best.Clip;
    }

    private float Read(string parameter) => _parameters.GetValueOrDefault(parameter);
}
