namespace Taloran.Client.Views.Tutorial;

/// <summary>A lesson that advances step by step.</summary>
public interface ITutorialStory
{
    /// <summary>Raised with the name of a step shortly after the step has started.</summary>
    event Action<string>? OnStartStep;

    string CurrentStep { get; }

    /// <summary>Starts the first step.</summary>
    void Begin();

    /// <summary>Advances the story by one frame.</summary>
    void Continue();

    /// <summary>Lets the story show a final message before the player leaves.</summary>
    /// <param name="callback">Called when the player has read the message, or immediately if there is none.</param>
    void Finish(Action callback);
}
