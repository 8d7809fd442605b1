using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>Celebrates a card's new level.</summary>
public sealed class CardUpgradeView : LevelCountView
{
    private const float Delay = 1.9f;
    private const float PunchTime = 0.6f;

    [Authored]
    private Text _titleText = null!;

    [Authored]
    private DeckCardCellView _cardView = null!;

    [Authored]
    private PrizeLight _light = null!;

    [Authored]
    private SceneObject _statsPanel = null!;

    [Authored]
    private Template _statTemplate = null!;

    [Authored]
    private AttributeIconMap _attributesMap = null!;

    /// <param name="card">The card, still at its old level.</param>
    /// <param name="attributes">The unit's attributes at the old level and how much they grow.</param>
    public void Setup(Card card, BuildingCardData data, IEnumerable<UnitAttribute> attributes)
    {
        _titleText.Content = $"{data.CardName.ToUpperInvariant()} LEVEL UP";
        _cardView.SetupWithData(card, data, isLocked: false);
        _light.Shine(data.CardRarity);
        CountUp(card.DisplayableLevel + 1, Delay, [.. attributes.Where(static attribute => attribute.Gain > 0).Select(CreateStat)]);
        SceneAudio.Instance.PlayCardUpgradeSound();
    }

    protected override void OnNewLevel()
    {
        _cardView.SetupWithData(_cardView.Card, _cardView.Building, isLocked: false);
        _cardView.Object.PunchScale(new Vector3(0.2f), PunchTime, swings: 3);
    }

    private Stat CreateStat(UnitAttribute attribute)
    {
        var row = Host.Instantiate(_statTemplate, parent: _statsPanel).Get<DeckCardAttributeCellView>()!;
        row.Setup(_attributesMap.GetSpriteByType(attribute.Type), attribute);
        return new Stat(row.AttrValue, attribute.Amount, attribute.Amount + attribute.Gain);
    }
}
