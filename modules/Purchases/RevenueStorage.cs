using Engine;
using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>A purchase and its revenue.</summary>
public sealed record NetTransaction(string TransactionId, string SKU)
{
    /// <summary>Stands for a price or revenue that is not known yet.</summary>
    public const float Unknown = -1;

    public string? CurrencyCode { get; init; }

    /// <summary>The price that the player has paid, in the currency of <see cref="CurrencyCode"/>.</summary>
    public float Price { get; init; } = Unknown;

    /// <summary>The revenue that remains after the store has taken its share.</summary>
    public float NetRevenueUsd { get; init; } = Unknown;

    public float GrossRevenueUsd { get; init; } = Unknown;
}

/// <summary>Stores all purchases permanently so that each is only counted once.</summary>
public sealed class RevenueStorage
{
    private readonly JsonFile<RevenueData> _file;
    private readonly RevenueData _data;

    public RevenueStorage(EngineHost host)
    {
        _file = new JsonFile<RevenueData>(host, "revenue_storage.json");
        _data = _file.Read();
    }

    public float TotalNetRevenue => _data.TotalNetRevenue;

    public float TotalGrossRevenue => _data.TotalGrossRevenue;

    /// <summary>Purchases whose revenue could not be calculated yet.</summary>
    public IReadOnlyList<NetTransaction> Unprocessed => _data.UnprocessedTransactions;

    public bool IsTransactionTracked(string id) => _data.Transactions.Exists(t => t.TransactionId == id);

    /// <summary>Counts a purchase and removes it from <see cref="Unprocessed"/>.</summary>
    public void TrackTransaction(NetTransaction transaction)
    {
        _data.Transactions.Add(transaction);
        _data.TotalNetRevenue += transaction.NetRevenueUsd;
        _data.TotalGrossRevenue += transaction.GrossRevenueUsd;
        _data.UnprocessedTransactions.RemoveAll(t => t.TransactionId == transaction.TransactionId);
        _file.Write(_data);
    }

    /// <summary>Removes a purchase from <see cref="Unprocessed"/> because it has already been counted.</summary>
    public void Forget(NetTransaction transaction)
    {
        if (_data.UnprocessedTransactions.RemoveAll(t => t.TransactionId == transaction.TransactionId) > 0)
            _file.Write(_data);
    }

    public void SaveUnprocessedTransaction(NetTransaction transaction)
    {
        if (_data.UnprocessedTransactions.Exists(t => t.TransactionId == transaction.TransactionId))
            return;
        _data.UnprocessedTransactions.Add(transaction);
        _file.Write(_data);
    }

    private sealed class RevenueData
    {
        [JsonProperty("transactions")]
        public List<NetTransaction> Transactions { get; init; } = [];

        [JsonProperty("unprocessedTransactions")]
        public List<NetTransaction> UnprocessedTransactions { get; init; } = [];

        [JsonProperty("totalNetRevenue")]
        public float TotalNetRevenue { get; set; }

        [JsonProperty("totalGrossRevenue")]
        public float TotalGrossRevenue { get; set; }
    }
}
