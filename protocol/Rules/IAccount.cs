namespace Taloran.Shared.Rules;

/// <summary>
/// A player's account, for rules that change several parts of it. Servers implement this with their records, and clients with their
/// caches.
/// </summary>
public interface IAccount
{
    /// <summary>The player's current arena, on which prices depend.</summary>
    int Arena { get; }

    int Soft { get; }

    /// <summary>Deducts a price. Servers throw if the player does not have enough. Clients must check that first.</summary>
    void Pay(string currency, int amount);

    void Earn(string currency, int amount);

    void AddExperience(int amount);

    /// <summary>Adds copies of a card and returns whether it is new to the player.</summary>
    bool AddCard(string cardId, int copies);

    void LevelUpCard(string cardId);

    void AddChest(string category, string type);

    void RemoveChest(string category, int id);

    /// <summary>Adds the points for opening a chest of the given type to the piggy bank.</summary>
    void AddPoints(string chestType);
}
