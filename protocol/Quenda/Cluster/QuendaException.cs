namespace NQuenda;

/// <summary>A cluster could not do what it was asked to.</summary>
public class QuendaException(string message) : Exception(message);

/// <summary>No server answers the route.</summary>
public sealed class QuendaRouteNotFoundException(string message) : QuendaException(message);

/// <summary>A server did not answer in time.</summary>
public sealed class QuendaTimeoutException(string message) : QuendaException(message);
