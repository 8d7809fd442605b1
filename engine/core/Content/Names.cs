namespace Engine.Content;

/// <summary>Finds what files refer to by name.</summary>
internal interface INameResolver
{
    /// <summary>Whether values of a type are written as names.</summary>
    bool IsReferencedByName(Type type);

    /// <summary>What is still to be made, with what stands in for it.</summary>
    List<string> Warnings { get; }

    object? Find(string name, Type type);

    /// <summary>All names that <see cref="Find"/> knows for a type.</summary>
    IEnumerable<string> List(Type type);

    /// <summary>All data of a type whose names go on from the same beginning.</summary>
    IEnumerable<DataAsset> FindByPrefix(string prefix, Type type);
}

/// <summary>Finds the parts of a template that its own values refer to.</summary>
internal interface IPartResolver
{
    /// <summary>What a text refers to, or null when it is an ordinary value.</summary>
    /// <param name="read">Reads a constant in the text.</param>
    InstanceValue? Find(string text, Type type, Func<string, Type, object?> read, Func<string, ContentException> createError);
}
