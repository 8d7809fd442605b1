using System.Reflection;

namespace Orvalis.Platform.Metagame.Hooks;

/// <summary>A server packs its values in another form than the game expects.</summary>
public sealed class WrongMessageSerializerException(string message, Exception inner) : Exception(message, inner);

/// <summary>Calls all hooks of one point and packs what they return.</summary>
/// <param name="hooks">Shared with whoever adds to it: later hooks take part in later calls.</param>
public sealed class HookPool(IHookSerializer serializer, List<Hook> hooks)
{
    public HookPool(IHookSerializer serializer) : this(serializer, [])
    {
    }

    public void AddHook(Hook hook) => hooks.Add(hook);

    /// <summary>Injects into each method what it asks for: from the arguments where a type fits, the rest from the payload.</summary>
    /// <param name="additionalArgs">What a server sent along, or null.</param>
    /// <param name="arguments">What the platform hands over at this point.</param>
    public byte[] CallHooks(byte[]? additionalArgs, params object[] arguments)
    {
        var results = new List<object>();
        foreach (var hook in hooks.ToArray())
        {
            object?[] chosen = [.. hook.Parameters.Select(type => arguments.FirstOrDefault(type.IsInstanceOfType) ?? (additionalArgs == null ? null : Unpack(additionalArgs, type)))];
            if (hook.Method.Invoke(hook.Target, BindingFlags.DoNotWrapExceptions, null, chosen, null) is { } result)
                results.Add(result);
        }
        return serializer.Marshal(results);
    }

    private object? Unpack(byte[] payload, Type type)
    {
        try
        {
            return serializer.Unmarshal(payload, type);
        }
        catch (Exception error)
        {
            IHookSerializer other = serializer is HookJSONSerializer ? new HookProtobufSerializer() : new HookJSONSerializer();
            try
            {
                other.Unmarshal(payload, type);
            }
            catch (Exception)
            {
                throw new InvalidDataException("Failed to unmarshal additional args with know serializer types (json and protobuf) when calling hooks. Content is possibly corrupted.", error);
            }
            throw new WrongMessageSerializerException($"Received a message encoded as {other.Label} but expected  {serializer.Label}. Please, check if your client and server are using the same serializer type.", error);
        }
    }
}
