namespace Taloran.Client.Views.Core;

/// <summary>The navigation history: the types of the screens that were shown.</summary>
public sealed class SceneContext
{
    private readonly Stack<State> _states = new();

    /// <summary>The type of a screen that fills the window, or of a tab of the home page.</summary>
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

    /// <summary>The type of the current screen.</summary>
    public State Top => _states.TryPeek(out var top) ? top : State.None;

    public int StatesCount => _states.Count;

    public void Push(State state) => _states.Push(state);

    public State Pop() => _states.TryPop(out var top) ? top : State.None;

    public void Clear() => _states.Clear();

    /// <summary>Whether there is a current screen whose type matches the predicate.</summary>
    public bool Matches(Predicate<State> predicate) => Top != State.None && predicate(Top);
}
