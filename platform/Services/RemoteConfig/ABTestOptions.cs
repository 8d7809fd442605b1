using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Reports to the A/B testing service that the player takes part in experiments.</summary>
public delegate void DessikTrackingPost(string url, string path, byte[] data);

/// <summary>Options for A/B testing. The platform handles whatever a game does not specify.</summary>
/// <param name="CustomTestSerializer">Stores the tests in another place, too.</param>
/// <param name="CustomLogger">Reports that the player takes part in a test.</param>
public sealed record ABTestOptions(
    ITestSerializer? CustomTestSerializer = null,
    Action<string, IReadOnlyDictionary<string, object?>>? CustomLogger = null,
    DessikTrackingPost? CustomDessikTrackingCallback = null);
