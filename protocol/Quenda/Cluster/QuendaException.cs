namespace NQuenda;

/// <summary>An error in the cluster, such as a failed call.</summary>
public class QuendaException(string message) : Exception(message);

/// <summary>The called server does not exist, or it does not handle the route.</summary>
public sealed class QuendaRouteNotFoundException(string message) : QuendaException(message);

/// <summary>A server did not respond in time.</summary>
public sealed class QuendaTimeoutException(string message) : QuendaException(message);
