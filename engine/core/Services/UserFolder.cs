namespace Engine.Services;

/// <summary>Where programs store the files of the current user.</summary>
public static class UserFolder
{
    /// <summary>Returns the folder of a program. It may not exist yet. It can also be inaccessible because not every user has a home folder.</summary>
    public static string Of(string program) =>
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), program);
}
