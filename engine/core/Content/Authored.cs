namespace Engine.Content;

/// <summary>
/// Lets content files set a field, property or event. The key is the member's name without the leading underscore. Public events and
/// properties with a public setter do not need this attribute. Do not modify a list or object that was set in this way: all instances
/// of a template can share it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Event)]
public sealed class AuthoredAttribute : Attribute
{
    /// <summary>Whether files can omit the key. The member then keeps its initial value.</summary>
    public bool Optional { get; set; }

    /// <summary>The key, if it differs from the member's name.</summary>
    public string? Key { get; set; }

    /// <summary>The key that older files use. It is only read if the current key is missing.</summary>
    public string? FormerKey { get; set; }
}
