namespace Engine.Content;

/// <summary>An error in a content file. The message tells authors where it is.</summary>
public sealed class ContentException(string message, Exception? cause = null) : Exception(message, cause);
