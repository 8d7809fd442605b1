namespace NQuenda;

/// <summary>A cluster could not do what was requested.</summary>
public class QuendaException(string message) : Exception(message);

/// <summary>No server handles the route.</summary>
public sealed class QuendaRouteNotFoundException(string message) : QuendaException(message);

/// <summary>A server did not respond in time.</summary>
public sealed class QuendaTimeoutException(string message) : QuendaException(message);
