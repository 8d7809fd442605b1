using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>Reveals a card that the player did not have before.</summary>
public sealed class NewCardViewController(Template template, CardCollectionCache collection) : CloseableViewController<NewCardView>(template)
{
    private CardRarity _rarity;

    public void SetupWithData(BuildingCardData data)
    {
        _rarity = data.CardRarity;
        View.SetupWithData(collection.GetOrCreate(data.Key), data);
    }

    protected override void OnPresent() => SceneAudio.Instance.PlayCardAnimation(_rarity);
}
