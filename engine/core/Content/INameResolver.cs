namespace Engine.Content;

/// <summary>Finds the data and templates that files refer to by name.</summary>
internal interface INameResolver
{
    /// <summary>Whether files refer to values of this type by name, instead of containing the values themselves.</summary>
    bool IsReferencedByName(Type type);

    /// <summary>Messages about problems that do not prevent loading, such as missing sprites.</summary>
    List<string> Warnings { get; }

    object? Find(string name, Type type);

    /// <summary>Returns all names that <see cref="Find"/> accepts for a type.</summary>
    IEnumerable<string> List(Type type);

    /// <summary>Returns all data of a type whose names start with the given prefix and an underscore.</summary>
    IEnumerable<DataAsset> FindByPrefix(string prefix, Type type);
}

/// <summary>Finds the parts of a template that its own values refer to.</summary>
internal interface IPartResolver
{
    /// <summary>Returns the part that a string refers to, or null if values of the given type do not refer to parts.</summary>
    /// <param name="read">Reads a constant in the string, such as the argument of a method call.</param>
    InstanceValue? Find(string text, Type type, Func<string, Type, object?> read, Func<string, ContentException> createError);
}
