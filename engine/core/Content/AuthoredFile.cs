namespace Engine.Content;

/// <summary>A content file with a single record.</summary>
public sealed class AuthoredFile<T>
{
    private readonly ValueReader _reader;

    internal AuthoredFile(T value, ValueReader reader) => (Value, _reader) = (value, reader);

    public T Value { get; }

    /// <summary>Creates the exception for a value that is only invalid in combination with other files.</summary>
    public ContentException CreateError(string key, string problem) => _reader.CreateError(key, problem);
}
