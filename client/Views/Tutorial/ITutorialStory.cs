namespace Taloran.Client.Views.Tutorial;

/// <summary>A lesson that is told step by step while the player does what it asks for.</summary>
public interface ITutorialStory
{
    /// <summary>Raised with the name of a step that has just begun.</summary>
    event Action<string>? OnStartStep;

    string CurrentStep { get; }

    /// <summary>Starts with the first step.</summary>
    void Begin();

    /// <summary>Goes on by one frame.</summary>
    void Continue();

    /// <summary>Lets the story say its last words when the player leaves.</summary>
    /// <param name="callback">Called when they have been read.</param>
    void Finish(Action callback);
}
