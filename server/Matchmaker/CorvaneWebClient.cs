using System.Text;
using Engine.Services;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Taloran.Server.Matchmaker;

/// <summary>
/// Connects to the room scheduler over HTTP. Its responses can contain an "address" and a "text", and "terminate" if the room
/// should shut down.
/// </summary>
public sealed class CorvaneWebClient(IWebClient web, string apiUrl, string room) : ICorvaneNative
{
    public event Action? OnTerminating;

    public string ApiUrl => apiUrl;

    public string? Address { get; private set; }

    public async Task<bool> Initialize((string Scheduler, string Id)? registration) => await Report(
        "initialize", registration is var (scheduler, id) ? new JObject { ["scheduler"] = scheduler, ["id"] = id }.ToString(Formatting.None) : null) != null;

    public async Task<string?> Report(string operation, string? metadata, string? roomEvent = null)
    {
        var detail = roomEvent == null ? "" : $"/{Uri.EscapeDataString(roomEvent)}";
        var response = await web.Send(new WebRequest("POST", new Uri($"{apiUrl}/rooms/{Uri.EscapeDataString(room)}/{operation}{detail}"))
        {
            Headers = { ["Content-Type"] = "application/json" },
            Body = Encoding.UTF8.GetBytes(metadata ?? "{}"),
        });
        if (response.Error != null)
            return null;
        try
        {
            var content = JObject.Parse(Encoding.UTF8.GetString(response.Body));
            Address = (string?)content["address"] ?? Address;
            if ((bool?)content["terminate"] == true)
                OnTerminating?.Invoke();
            return (string?)content["text"] ?? "";
        }
        catch (Exception error) when (error is JsonException or FormatException or ArgumentException)
        {
            return null;
        }
    }
}
