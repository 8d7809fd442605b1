namespace NQuenda;

/// <summary>The address of a method for calls between servers. The server type is optional and has no effect.</summary>
public readonly record struct Route(string SvType, string Service, string Method)
{
    public Route(string service, string method)
        : this("", service, method)
    {
    }

    public static Route FromString(string text) => text.Split('.') switch
    {
        [var service, var method] => new Route(service, method),
        [var type, var service, var method] => new Route(type, service, method),
        _ => throw new FormatException($"invalid route: {text}"),
    };

    public override string ToString() => SvType.Length == 0 ? $"{Service}.{Method}" : $"{SvType}.{Service}.{Method}";
}
