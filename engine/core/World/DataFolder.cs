namespace Engine.Services;

/// <summary>Where a program keeps its files: a folder that was given, or a temporary one that goes with the host.</summary>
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
                // Another thread is just writing its last file.
                Thread.Sleep(10);
            }
        }
    }
}
