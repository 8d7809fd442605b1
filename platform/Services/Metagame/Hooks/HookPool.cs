using System.Reflection;

namespace Orvalis.Platform.Metagame.Hooks;

/// <summary>A server uses a different serialisation format from the game.</summary>
public sealed class WrongMessageSerializerException(string message, Exception inner) : Exception(message, inner);

/// <summary>Calls all hooks for one event, such as a request to sign in, and serialises their results.</summary>
/// <param name="hooks">Hooks that are added to this list later are also called.</param>
public sealed class HookPool(IHookSerializer serializer, List<Hook> hooks)
{
    public HookPool(IHookSerializer serializer) : this(serializer, [])
    {
    }

    public void AddHook(Hook hook) => hooks.Add(hook);

    /// <summary>
    /// Calls each hook. Each of its parameters gets the value in <paramref name="arguments"/> that has a matching type. If there is
    /// none, the parameter is read from the payload.
    /// </summary>
    /// <param name="additionalArgs">The payload from a server, or null.</param>
    /// <param name="arguments">The values that are already available, such as the player.</param>
    public byte[] CallHooks(byte[]? additionalArgs, params object[] arguments)
    {
        var results = new List<object>();
        foreach (var hook in hooks.ToArray())
        {
            object?[] chosen = [.. hook.Parameters.Select(type =>
                arguments.FirstOrDefault(type.IsInstanceOfType) ?? (additionalArgs == null ? null : Unpack(additionalArgs, type)))];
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
