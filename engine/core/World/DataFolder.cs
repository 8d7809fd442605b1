namespace Engine.Services;

/// <summary>The folder for a program's files: either a given one, or a temporary one that is deleted with the host.</summary>
internal sealed class DataFolder(string? given) : IDisposable
{
    private const int DeletionTries = 100;

    private readonly Lazy<DirectoryInfo> _temporary = new(static () => Directory.CreateTempSubdirectory("engine-"));

    public string Path => given ?? _temporary.Value.FullName;

    public void Dispose()
    {
        if (!_temporary.IsValueCreated)
            return;
        for (var tries = 1; ; tries++)
        {
            try
            {
                _temporary.Value.Delete(recursive: true);
                return;
            }
            catch (IOException) when (tries < DeletionTries)
            {
                // Another thread may still be writing a file.
                Thread.Sleep(10);
            }
        }
    }
}
