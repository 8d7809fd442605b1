using Engine.Content;
using Taloran.Client.Game;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Client.Views.Core;

public sealed record BattleFactories(
    GameData Data,
    CardFactory Cards,
    ProfileFactory Profiles,
    MatchFactory Matches,
    GameplayFactory Gameplays,
    NetworkFactory Networks)
{
    public static BattleFactories Create(ContentLibrary library) => Create(GameData.Of(library));

    /// <param name="upgradeFactor">The factor by which each further level multiplies the health and damage of a card.</param>
    /// <param name="createTransport">Creates the transport for online battles, or null to use the network.</param>
    public static BattleFactories Create(GameData data, float upgradeFactor = AttributeScaling.UpgradeFactor, Func<ITransport>? createTransport = null)
    {
        var cards = new CardFactory(data.CardDataset, upgradeFactor);
        var profiles = new ProfileFactory(cards);
        return new BattleFactories(
            data,
            cards,
            profiles,
            new MatchFactory(cards, profiles, data.MatchDataset, data.MapDataset),
            new GameplayFactory(data, PresentationEntityBinder.Create),
            new NetworkFactory(data.NetworkClockPrefab, createTransport));
    }
}
