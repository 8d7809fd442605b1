using System.Text;

namespace Quenda;

/// <summary>Passes on strings unchanged.</summary>
internal sealed class LegacyJsonSerializer : IQuendaSerializer
{
    public static LegacyJsonSerializer Instance { get; } = new();

    public byte[] Encode(object? value) => Encoding.UTF8.GetBytes((string?)value ?? "");

    public T Decode<T>(byte[] data) => (T)(object)Encoding.UTF8.GetString(data);
}
