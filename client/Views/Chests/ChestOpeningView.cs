using System.Collections;
using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Chests;

/// <summary>Shows a chest as it opens, and then its contents.</summary>
public sealed class ChestOpeningView : AnimatedView
{
    private const float PrizeDelay = 0.8f;
    private const float MoveTime = 0.3f;
    private const float FlightTime = 0.4f;
    private const float FlightGap = 0.06f;
    private const int FewCards = 6;

    private static readonly Vector2 CardPitch = new(184, 236);

    [Authored]
    private ChestSkeletonView _chestView = null!;

    /// <summary>Where the opened chest moves to make room for its contents, and how large it is there.</summary>
    [Authored]
    private Rectangle _emptiedPlace = null!;

    [Authored]
    private GoodsFountain _fountain = null!;

    [Authored]
    private PrizeLight _light = null!;

    [Authored]
    private Color _chestLight;

    [Authored]
    private Color _cardLight;

    [Authored]
    private SceneObject _currencyPanel = null!;

    [Authored]
    private SceneObject _softPanel = null!;

    [Authored]
    private Text _softText = null!;

    [Authored]
    private SceneObject _hardPanel = null!;

    [Authored]
    private Text _hardText = null!;

    [Authored]
    private Text _title = null!;

    [Authored]
    private Text _tapText = null!;

    public event Action? OnBackgroundTapAction;

    /// <summary>The parent object for the cards.</summary>
    [Authored]
    public SceneObject CardsPanel { get; private set; } = null!;

    /// <summary>What the player can do next. Empty while the player has to wait.</summary>
    public string Hint
    {
        set
        {
            _tapText.Content = value;
            _tapText.Object.Parent!.ActiveSelf = value.Length > 0;
        }
    }

    /// <summary>Shakes the chest until the servers have responded.</summary>
    public void SetupWithChest(ChestData chest)
    {
        _title.Content = chest.ChestName.ToUpperInvariant();
        _chestView.SetupChest(chest);
        _chestView.SetupInitialAnimation(chest.ShakeAnimation, true);
        _light.Shine(_chestLight);
        Hint = "";
    }

    /// <summary>Opens the chest when the current shake has ended.</summary>
    /// <param name="onShowPrizes">Creates the cards.</param>
    public void OpenChestAnimation(ChestData chest, ChestReward reward, Action onShowPrizes) =>
        _chestView.QueueAnimation(chest.OpenAnimation, false, () => StartRoutine(ShowPrizes(reward, onShowPrizes)));

    /// <summary>Shows the name of a card that was turned over, and a light in the colour of its rarity.</summary>
    public void ShowCard(ChestCardCellView cell)
    {
        _title.Content = cell.Building.CardName.ToUpperInvariant();
        _light.Shine(cell.Building.CardRarity);
    }

    public override void OnCloseClick() => OnBackgroundTapAction?.Invoke();

    private IEnumerator ShowPrizes(ChestReward reward, Action onShowPrizes)
    {
        SceneAudio.Instance.PlayOpenChestAnimation();
        _title.Content = "";
        _fountain.Play();
        yield return PrizeDelay;
        _light.Shine(_cardLight);
        Show(_softPanel, _softText, reward.Soft);
        Show(_hardPanel, _hardText, reward.Hard);
        _currencyPanel.ActiveSelf = true;
        var chest = _chestView.Object;
        chest.TweenPosition(_emptiedPlace.Object.Position, MoveTime).With(Ease.CubicOut);
        chest.TweenScale(_emptiedPlace.Object.LocalScale, MoveTime).With(Ease.CubicOut);
        onShowPrizes();
        DealCards();
    }

    private static void Show(SceneObject panel, Text text, int amount)
    {
        panel.ActiveSelf = amount > 0;
        text.Content = $"+{StringUtils.GetSpacedString(amount)}";
    }

    /// <summary>Moves the cards out of the chest into rows of about the same length.</summary>
    private void DealCards()
    {
        var cards = CardsPanel.Children;
        var cardsPerRow = cards.Count > FewCards ? 4 : 3;
        var rows = (cards.Count + cardsPerRow - 1) / cardsPerRow;
        CardsPanel.LocalScale = new Vector3(cards.Count switch
        {
            1 => 1.6f,
            <= 4 => 1.2f,
            > 8 => 0.8f,
            _ => 1,
        });
        for (var i = 0; i < cards.Count; i++)
        {
            var row = i * rows / cards.Count;
            var (first, next) = ((row * cards.Count + rows - 1) / rows, ((row + 1) * cards.Count + rows - 1) / rows);
            var position = CardPitch * new Vector2(i - (first + next - 1) / 2f, (rows - 1) / 2f - row);
            cards[i].Position = _chestView.Object.Position;
            cards[i].LocalScale = Vector3.Zero;
            cards[i].TweenLocalPosition(new Vector3(position, 0), FlightTime).After(i * FlightGap).With(Ease.BackOut);
            cards[i].TweenScale(Vector3.One, FlightTime).After(i * FlightGap).With(Ease.CubicOut);
        }
    }
}
