namespace Engine.Content;

/// <summary>
/// Lets content files set a field, a property or an event under its name without underscore. Public properties that can
/// be set need no mark. The value is shared by all who are made from the same file: treat it as constant.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Event)]
public sealed class AuthoredAttribute : Attribute
{
    /// <summary>Whether the member keeps what the code gave it when a file does not name it.</summary>
    public bool Optional { get; set; }

    /// <summary>Another name than the member's own.</summary>
    public string? Key { get; set; }

    /// <summary>The name that older files have for it; they count where the present one is missing.</summary>
    public string? FormerKey { get; set; }
}
