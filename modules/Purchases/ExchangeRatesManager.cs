using System.Net;
using Engine;
using Engine.Loop;
using Qel.Modules.IAP.Networking;
using Qel.Modules.Networking;

namespace Qel.Modules;

/// <summary>Converts prices to US dollars. Downloads the exchange rates and stores them on the device.</summary>
public sealed class ExchangeRatesManager
{
    private const string Path = "/pricing/exchange_rate/rates.json";

    private readonly EngineHost _host;
    private readonly PlatformNetworking _networking;
    private readonly JsonFile<ExchangeRates> _file;
    private Dictionary<string, float> _rates = [];

    public ExchangeRatesManager(EngineHost host)
    {
        _host = host;
        _networking = new PlatformNetworking(host);
        _file = new JsonFile<ExchangeRates>(host, "exchange_rates.json");
        SetRates(_file.Read().Mend(_rates));
        FetchExchangeRates();
    }

    /// <summary>Raised when there are newer rates.</summary>
    public event Action? RatesUpdated;

    public int Timestamp { get; private set; }

    public bool RatesAvailable => _rates.Count > 0;

    public void FetchExchangeRates() => Fetch().Detach();

    /// <summary>Converts an amount to US dollars. Returns amounts in unknown currencies unchanged.</summary>
    public float ConvertToUSD(string? currency, float amount) => amount / GetExchangeRate(currency);

    /// <summary>Returns the amount of a currency that equals one US dollar, or 1 for an unknown currency.</summary>
    public float GetExchangeRate(string? currency) => _rates.GetValueOrDefault(currency ?? "", 1);

    public int GetExchangeTimestamp() => Timestamp;

    private async Task Fetch()
    {
        var response = await _networking.SendRequest<ExchangeRates>(HTTPMethod.Get, _host.Service<ModuleSettings>().ExchangeRatesUrl.TrimEnd('/') + Path);
        if (response is not { StatusCode: (int)HttpStatusCode.OK, Data: { } table }
            || table.Timestamp <= Timestamp
            || table.Mend(_rates) is not { Rates.Length: > 0 } rates)
            return;
        SetRates(rates);
        _file.Write(rates);
        RatesUpdated.Raise();
    }

    private void SetRates(ExchangeRates rates)
    {
        Timestamp = rates.Timestamp;
        _rates = [];
        foreach (var rate in rates.Rates)
            _rates[rate.CurrencyCode] = rate.Value;
    }
}
