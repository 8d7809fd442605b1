using Engine.Phone;
using Newtonsoft.Json;
using Orvalis.Platform.Account;

namespace Orvalis.Platform.Networking;

/// <summary>The HTTP headers that identify the game and the player to the platform's own services.</summary>
internal sealed class PlatformHeaders(PhoneClasses phone)
{
    public const string SDKVersionHeader = "Orvalis-Platform-SDK-Version";
    public const string BundleIdHeader = "Orvalis-Platform-Bundle-Id";
    public const string TenantIdHeader = "Orvalis-Platform-Tenant-Id";
    public const string PlayerIdHeader = "Orvalis-Platform-Player-Id";
    public const string RuntimePlatformHeader = "Orvalis-Platform-Runtime-Platform";
    public const string PlayerTokenHeader = "Orvalis-Platform-Player-Token";

    private const string Native = "com.orvalisgroup.platform.core.PlatformNetworking";

    private static readonly HashSet<string> ProtectedNames =
        [SDKVersionHeader, BundleIdHeader, TenantIdHeader, PlayerIdHeader, RuntimePlatformHeader, PlayerTokenHeader];

    /// <summary>Copy on write: the returned dictionary never changes.</summary>
    public IReadOnlyDictionary<string, string> Values { get; private set; } = new Dictionary<string, string>();

    public IPlatformLogger? Logger { get; set; }

    /// <summary>Whether only the platform itself may set the header.</summary>
    public static bool IsProtected(string name) => ProtectedNames.Contains(name);

    /// <summary>
    /// Returns the current headers. If another player was signed in when the request was made, returns the original headers instead.
    /// </summary>
    /// <param name="original">The headers from when the request was made.</param>
    public IReadOnlyDictionary<string, string> ForAttempt(IReadOnlyDictionary<string, string> original) =>
        original.ContainsKey(PlayerTokenHeader) && original[PlayerIdHeader] != Values[PlayerIdHeader] ? original : Values;

    /// <summary>Sets the headers that are known before the player signs in.</summary>
    public void SetIdentification(IPlatformIdentification identification, IPlatformDeviceInfo device) => Set(new Dictionary<string, string>
    {
        [SDKVersionHeader] = identification.PlatformVersion,
        [BundleIdHeader] = identification.BundleId,
        [TenantIdHeader] = identification.TenantId,
        [PlayerIdHeader] = identification.Player.AccountId,
        [RuntimePlatformHeader] = device.System.Platform.ToString(),
    });

    public void SetPlayer(PlayerAccount account, bool isEnabledOnNative = true)
    {
        Set(new Dictionary<string, string> { [PlayerIdHeader] = account.Id, [PlayerTokenHeader] = account.SecurityToken }, isEnabledOnNative);
        Logger?.LogInfo($"[Networking] Request headers {PlayerIdHeader} and {PlayerTokenHeader} were updated.");
    }

    /// <param name="isEnabledOnNative">Whether the phone's native libraries should send the headers too.</param>
    public void Set(IReadOnlyDictionary<string, string> headers, bool isEnabledOnNative = true)
    {
        var values = new Dictionary<string, string>(Values, StringComparer.OrdinalIgnoreCase);
        foreach (var (name, value) in headers)
        {
            // Removed first because the name would otherwise keep its former letter case.
            values.Remove(name);
            values[name] = value;
        }
        Values = values;
        if (!isEnabledOnNative)
            return;
        try
        {
            phone.Call(Native, "setPlatformHeaderFromJSON", JsonConvert.SerializeObject(headers));
        }
        catch (Exception error)
        {
            Logger?.LogWarning($"[Networking] Platform headers ({string.Join(", ", headers.Keys)}) could not be set on native layers. Error: {error.Message}");
        }
    }
}
