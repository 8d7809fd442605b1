namespace Engine.Content;

/// <summary>A mistake in a content file; the message tells authors where it is.</summary>
public sealed class ContentException(string message, Exception? cause = null) : Exception(message, cause);
