namespace Taloran.Server.Matchmaker;

/// <summary>Reports to the matchmaker or scheduler whether this server is ready for a battle.</summary>
public interface IStatusForwarder
{
    void SendReady();

    void SendOccupied();

    void SendTerminated();
}
