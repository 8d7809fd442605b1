namespace Qel.Modules;

/// <summary>Converts arguments for native classes of the phone.</summary>
internal static class AndroidUtils
{
    /// <summary>Returns the entries as strings, without those that have an empty key or value.</summary>
    public static Dictionary<string, string> HashMapFromDictionary<T>(IEnumerable<KeyValuePair<string, T>>? entries) =>
        (from entry in entries ?? []
         let text = entry.Value?.ToString()
         where !string.IsNullOrEmpty(entry.Key) && !string.IsNullOrEmpty(text)
         select (entry.Key, text)).ToDictionary();
}
