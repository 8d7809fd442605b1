/*
 * Fills the view with a card and its entry in the collection, and plays a sound by rarity.
 * SetupWithData must come before presenting, since OnPresent reads the stored rarity.
 */
using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>Reveals a card that the player did not have before.</summary>
public sealed class NewCardViewController(Template template, CardCollectionCache collection) : PrizeViewController<NewCardView>(template, shortestTime: 1.5f)
{
    private CardRarity _rarity;

    public void SetupWithData(BuildingCardData data)
    {
        _rarity = data.CardRarity;
        View.SetupWithData(collection.GetOrCreate(data.Key), data);
    }

    protected override void OnPresent()
    {
        // The base starts the 1.5 second delay after which taps can close the screen.
        base.OnPresent();
        SceneAudio.Instance.PlayCardAnimation(_rarity);
    }
}
