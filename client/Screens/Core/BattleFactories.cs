using Engine.Content;
using Taloran.Client.Game;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Client.Views.Core;

/// <summary>What battles are made with.</summary>
public sealed record BattleFactories(GameData Data, CardFactory Cards, ProfileFactory Profiles, MatchFactory Matches, GameplayFactory Gameplays, NetworkFactory Networks)
{
    // How much stronger a card is with each level.
    private const float UpgradeFactor = 1.1f;

    /// <param name="createTransport">Makes what carries battles to the servers, if not the network of the machine.</param>
    public static BattleFactories Create(ContentLibrary library, Func<ITransport>? createTransport = null)
    {
        var data = new GameData(library);
        var cards = new CardFactory(data.CardDataset, UpgradeFactor);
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
