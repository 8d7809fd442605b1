using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Tells the service that compares variants who is in them.</summary>
public delegate void DessikTrackingPost(string url, string path, byte[] data);

/// <summary>What a game does by itself when players take part in tests; without them the platform has its own way.</summary>
/// <param name="CustomTestSerializer">Keeps the tests somewhere else as well.</param>
/// <param name="CustomLogger">Reports that the player takes part in a test.</param>
public sealed record ABTestOptions(
    ITestSerializer? CustomTestSerializer = null,
    Action<string, IReadOnlyDictionary<string, object?>>? CustomLogger = null,
    DessikTrackingPost? CustomDessikTrackingCallback = null);
