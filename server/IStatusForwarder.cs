namespace Taloran.Server;

/// <summary>Tells those who hand out battles whether this server can take one.</summary>
public interface IStatusForwarder
{
    void SendReady();

    void SendOccupied();

    void SendTerminated();
}

/// <summary>For a server that gets its battles without being asked for its status.</summary>
public sealed class NullStatusForwarder : IStatusForwarder
{
    public void SendReady()
    {
    }

    public void SendOccupied()
    {
    }

    public void SendTerminated()
    {
    }
}
