using System.Numerics;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays the clips of a state machine on its object and the parts below. While disabled it leaves them alone.</summary>
public sealed class Animator : Component
{
    private readonly Dictionary<string, float> _parameters = [];
    private readonly HashSet<string> _triggers = [];
    private ClipPlayer? _player;
    private AnimationState? _state;
    private double _time;

    /// <summary>What the animator follows; a new one begins in its first state.</summary>
    public StateMachine? Machine
    {
        get;
        set
        {
            field = value;
            _state = null;
        }
    }

    /// <summary>How fast clips are played; 1 is their own pace.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The name of the current state; empty before the first frame.</summary>
    public string State => _state?.Name ?? "";

    /// <summary>What is played now, or null.</summary>
    public Clip? Clip { get; private set; }

    /// <summary>Raised with the name of a state that begins.</summary>
    public event Action<string>? Entered;

    /// <summary>Raised with the name of a state that ends.</summary>
    public event Action<string>? Left;

    public void Set(string parameter, float value) => _parameters[parameter] = value;

    public void Set(string parameter, bool value) => Set(parameter, value ? 1 : 0);

    /// <summary>Sets a parameter until a transition has used it.</summary>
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

    // Apart from the frame's own work, which must not pay for the closure.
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
