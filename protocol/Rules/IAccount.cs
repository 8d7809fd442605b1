namespace Taloran.Shared.Rules;

/// <summary>A player's account for the rules that change several parts of it: the servers' record, or what a device shows.</summary>
public interface IAccount
{
    /// <summary>The arena that the player has reached, which prices depend on.</summary>
    int Arena { get; }

    int Soft { get; }

    /// <summary>Takes a price. Servers refuse it when the player has not enough; devices ask before.</summary>
    void Pay(string currency, int amount);

    void Earn(string currency, int amount);

    void AddExperience(int amount);

    /// <summary>Adds copies of a card; answers whether it is new to the player.</summary>
    bool AddCard(string cardId, int copies);

    void LevelUpCard(string cardId);

    void AddChest(string category, string type);

    void RemoveChest(string category, int id);

    /// <summary>Fills the piggy bank by what a chest of a kind is worth.</summary>
    void AddPoints(string chestType);
}
