namespace Qel.Modules;

/// <summary>Converts arguments of phone classes.</summary>
internal static class AndroidUtils
{
    /// <summary>The entries that say something, as text.</summary>
    public static Dictionary<string, string> HashMapFromDictionary<T>(IEnumerable<KeyValuePair<string, T>>? entries) =>
        (from entry in entries ?? []
         let text = entry.Value?.ToString()
         where !string.IsNullOrEmpty(entry.Key) && !string.IsNullOrEmpty(text)
         select (entry.Key, text)).ToDictionary();
}
