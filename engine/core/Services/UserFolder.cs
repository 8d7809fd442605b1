namespace Engine.Services;

/// <summary>Where programs keep what belongs to this machine's user.</summary>
public static class UserFolder
{
    /// <summary>The folder of a program, which need not be there yet and may be out of reach: not every user has a home.</summary>
    public static string Of(string program) =>
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), program);
}
