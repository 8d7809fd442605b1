namespace NQuenda;

/// <summary>A member of the cluster.</summary>
/// <param name="Id">The name under which it is called.</param>
/// <param name="Type">What it does, "game" or "metagame".</param>
/// <param name="Metadata">A JSON object with what others may know.</param>
/// <param name="Hostname">The machine that it runs on.</param>
/// <param name="Frontend">Whether players connect to it.</param>
public sealed record Server(string Id, string Type, string Metadata, string Hostname, bool Frontend = false);

public enum ServiceDiscoveryAction
{
    ServerAdded,
    ServerRemoved,
}
