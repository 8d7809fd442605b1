using System.Text;
using Google.Protobuf;

namespace Quenda;

/// <summary>Serialises protobuf messages in the format that the server requires.</summary>
public sealed class ProtobufSerializer(ProtobufSerializer.SerializationFormat format) : IQuendaSerializer
{
    private static readonly JsonFormatter Formatter = new(JsonFormatter.Settings.Default.WithFormatDefaultValues(true));

    public enum SerializationFormat
    {
        Json,
        Protobuf,
    }

    public byte[] Encode(object? value)
    {
        var message = value as IMessage ?? throw new ArgumentException("Only protobuf messages can be serialised like this.", nameof(value));
        return format switch
        {
            SerializationFormat.Protobuf => message.ToByteArray(),
            SerializationFormat.Json => Encoding.UTF8.GetBytes(Formatter.Format(message)),
            _ => throw Undefined(),
        };
    }

    public T Decode<T>(byte[] data)
    {
        var message = (IMessage)Activator.CreateInstance<T>()!;
        return (T)(format switch
        {
            SerializationFormat.Protobuf => message.Descriptor.Parser.ParseFrom(data),
            SerializationFormat.Json => message.Descriptor.Parser.ParseJson(Encoding.UTF8.GetString(data)),
            _ => throw Undefined(),
        });
    }

    private static InvalidOperationException Undefined() => new("Undefined SerializationFormat");
}
