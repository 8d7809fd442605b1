namespace Taloran.Server.Matchmaker;

/// <summary>Tells those who hand out battles whether this server can take one.</summary>
public interface IStatusForwarder
{
    void SendReady();

    void SendOccupied();

    void SendTerminated();
}
