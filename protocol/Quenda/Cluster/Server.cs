namespace NQuenda;

/// <summary>A member of the cluster.</summary>
/// <param name="Id">The id that other servers use to call it.</param>
/// <param name="Type">Its purpose, "game" or "metagame".</param>
/// <param name="Metadata">A JSON object with information for other servers.</param>
/// <param name="Hostname">The computer that it runs on.</param>
/// <param name="Frontend">Whether it accepts requests from clients.</param>
public sealed record Server(string Id, string Type, string Metadata, string Hostname, bool Frontend = false);

public enum ServiceDiscoveryAction
{
    ServerAdded,
    ServerRemoved,
}
