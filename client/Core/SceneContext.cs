namespace Taloran.Client.Views.Core;

/// <summary>Navigation history: the kinds of screens that were shown since the player was last at home.</summary>
public sealed class SceneContext
{
    private readonly Stack<State> _states = new();

    /// <summary>A kind of screen that fills the window.</summary>
    public enum State
    {
        None = 0,
        MainMenu = 1,
        Matchmaking = 2,
        Gameplay = 3,
        DeckBuilding = 4,
        Store = 5,
        PageHolder = 6,
        Gdpr = 7,
    }

    public static Predicate<State> ContextIsPlaying { get; } = static state => state == State.Gameplay;

    public static Predicate<State> ContextNotPlaying { get; } = static state => state != State.Gameplay;

    /// <summary>The kind that is shown now.</summary>
    public State Top => _states.TryPeek(out var top) ? top : State.None;

    public int StatesCount => _states.Count;

    public void Push(State state) => _states.Push(state);

    public State Pop() => _states.TryPop(out var top) ? top : State.None;

    public void Clear() => _states.Clear();

    /// <summary>Whether something is shown and is of a kind that is asked for.</summary>
    public bool Matches(Predicate<State> predicate) => Top != State.None && predicate(Top);
}
