namespace Engine.Content;

/// <summary>A file of the content folder that holds one record.</summary>
public sealed class AuthoredFile<T>
{
    private readonly ValueReader _reader;

    internal AuthoredFile(T value, ValueReader reader) => (Value, _reader) = (value, reader);

    public T Value { get; }

    /// <summary>What to throw for a mistake that only shows beside other files.</summary>
    public ContentException CreateError(string key, string problem) => _reader.CreateError(key, problem);
}
