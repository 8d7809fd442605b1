using System.Collections;
using System.Numerics;
using System.Text.RegularExpressions;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Cards;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Says something to a new player, over everything beside it.</summary>
public sealed class TutorialTip : Element
{
    private const float FadeTime = 0.5f;

    // Half the width of a battlefield, with some air.
    private const float HalfFieldWidth = 385;

    // Beside the field the player's gold and tier lie below.
    private const float MinHeightBesideField = 0.4f;

    [Authored]
    private Text _label = null!;

    /// <summary>A tap on it goes on, too: who has read the text need not wait for the button.</summary>
    [Authored]
    private Image _bubble = null!;

    [Authored]
    private CanvasGroup _continueButton = null!;

    /// <summary>Where the card is shown that the tip speaks of, if there is room for one.</summary>
    [Authored(Optional = true)]
    private DeckCardCellView? _card;

    private CanvasGroup _group = null!;
    private float? _height;

    /// <summary>Raised when the player has read it and goes on.</summary>
    public event Action? Continue;

    public string Text
    {
        get;
        set => _label.Content = field = value;
    } = "";

    /// <param name="height">Where in the parent's area the tip is, from 0 to 1; null for where its template has it.</param>
    public void Setup(SceneObject parent, float? height)
    {
        Object.SetParent(parent);
        _height = height;
        UpdatePosition();
    }

    /// <summary>Shows a card beside the text, and its name there in a colour of its own.</summary>
    public void ShowCard(BuildingCardData data)
    {
        _card!.SetupWithData(new Card(data.Key, data.CardRarity, 1, 0, false), data, isLocked: false);
        _card.HideAmount(withLevel: true);
        // Non-breaking spaces keep the name in one line.
        _label.Markup = Regex.Replace(Text, $@"{Regex.Escape(data.CardName)}\S*", static name => $"<color=#B4531C>{name.Value.Replace(' ', '\u00A0')}</color>", RegexOptions.IgnoreCase);
    }

    public void Show() => Object.ActiveSelf = true;

    /// <summary>Lets the player go on, and offers a button for that after a number of seconds.</summary>
    public void Show(float timeToContinue)
    {
        Show();
        _bubble.ReceivesHits = true;
        StartRoutine(ShowContinueButton(timeToContinue));
    }

    public void Hide()
    {
        // Guards against double taps.
        _group.Interactable = false;
        _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);
    }

    public void TappedContinue()
    {
        Hide();
        Continue?.Invoke();
    }

    protected override void OnCreated()
    {
        _group = Require<CanvasGroup>();
        Host.Display.Resized += UpdatePosition;
    }

    protected override void OnDestroyed() => Host.Display.Resized -= UpdatePosition;

    protected override void OnFrame() => Object.SiblingIndex = int.MaxValue;

    /// <summary>Keeps the tip off the battlefield where the window has room beside it.</summary>
    private void UpdatePosition()
    {
        if (_height is not { } height)
            return;
        var half = Rectangle.Size.X / 2;
        var room = Host.Display.Size.X / Host.Display.Scale / 2 - half;
        var beside = room < HalfFieldWidth ? 0 : Math.Min(room, HalfFieldWidth + half);
        Rectangle.AnchorMin = Rectangle.AnchorMax = new Vector2(0.5f, beside > 0 ? Math.Max(height, MinHeightBesideField) : height);
        Rectangle.Offset = new Vector2(-beside, 0);
    }

    private IEnumerator ShowContinueButton(float delay)
    {
        yield return delay;
        _continueButton.Object.ActiveSelf = true;
        _continueButton.Alpha = 0;
        _continueButton.TweenAlpha(1, FadeTime);
    }
}
