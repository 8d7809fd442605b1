using Engine.Interface;
using Engine.Scenes;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Tests;

public sealed class DeckTests
{
    private const string Json = """{"Level":3,"Cards":[{"Key":"archer","Level":1,"Amount":4},{"Key":"champion","Level":2,"Amount":0}]}""";

    [Fact]
    public void Saved_deck_is_restored_but_is_empty_when_its_text_is_invalid()
    {
        var deck = Preferences.Deck.Parse(Json);

        Assert.Equal(("champion", 2), (deck.Cards[1].Key, deck.Cards[1].Level));
        Assert.Equal(Json, deck.ToString());
        foreach (var text in new[] { "{}", "", "[1]", """{"Cards":""", """{"Cards":null}""", """{"Cards":[{"Level":2}]}""" })
            Assert.Equal((1, 0), (Preferences.Deck.Parse(text).Level, Preferences.Deck.Parse(text).Cards.Count));
        Assert.Equal(2, Assert.Single(Preferences.Deck.Parse("""{"Cards":[{"Key":"archer","Level":2},{"Key":"archer"}]}""").Cards).Level);
    }

    [Fact]
    public void Setting_the_level_of_a_deck_applies_to_all_cards_up_to_the_maximum()
    {
        using var game = new TestSandbox();
        game.Run(0.1);

        game.Tap("HomeAll");
        game.Tap("HomeLevel");
        game.Host.Interface.Type("4");
        game.Run(0.1);
        var selectable = GameData.Of(TestSandbox.Library).CardDataset.Count(static card => card.Selectable);
        Assert.Equal((4, selectable), (Preferences.HomeDeck.Level, Preferences.HomeDeck.Cards.Count));
        Assert.All(Preferences.HomeDeck.Cards, static card => Assert.Equal(4, card.Level));

        game.Host.Interface.Type("9");
        game.Run(0.1);
        var rows = new List<CardSelector>();
        game.Find("HomeDeck")!.CollectBelow(rows);
        Assert.All(rows, static row => Assert.Equal("lvl 13", row.Object.Find("Level")!.Get<Text>()!.Content));

        game.Tap("HomeReset");
        Assert.Empty(Preferences.HomeDeck.Cards);
    }

    [Fact]
    public void Numbers_typed_on_the_set_up_screen_are_saved_immediately()
    {
        using var game = new TestSandbox();
        game.Run(0.1);
        Type("UpgradeRatio", "1.5");
        Assert.Equal(1.5f, Preferences.UpgradeRatio);

        for (var i = 0; i < 3; i++)
            game.Host.Interface.PressEditKey(EditKey.Backspace);
        var row = game.FindAll<CardSelector>().First(static row => row.Selected && row.Card is BarrackCardData);
        Type("Amount", "5", row.Object);

        Assert.Equal(0, Preferences.UpgradeRatio);
        Assert.Equal(5, Preferences.HomeDeck.Cards.Single(card => card.Key == row.Card.Key).Amount);

        void Type(string field, string text, SceneObject? within = null)
        {
            var bounds = (within?.Find(field) ?? game.Find(field)!).Rectangle!.Bounds;
            // Taps at the left end, which puts the caret in front of the existing text.
            game.Tap(bounds.Centre with { X = bounds.Min.X + 3 });
            game.Host.Interface.Type(text);
            game.Run(0.1);
        }
    }

    [Fact]
    public void Adding_a_card_keeps_the_rest_of_the_deck()
    {
        using var game = new TestSandbox();
        game.Run(0.1);
        var previousDeck = Preferences.HomeDeck;

        var unselected = game.FindAll<CardSelector>().First(row => row.Card.Selectable && previousDeck.Cards.All(card => card.Key != row.Card.Key));
        game.Tap(unselected.Object.Find("Picture")!.Rectangle!.Bounds.Centre);

        Assert.Equal(
            previousDeck.Cards.Select(static card => card.Key).Append(unselected.Card.Key).Order(),
            Preferences.HomeDeck.Cards.Select(static card => card.Key).Order());
        Assert.All(Preferences.HomeDeck.Cards, static card => Assert.Equal((1, 0), (card.Level, card.Amount)));
        Assert.NotEqual(previousDeck, Preferences.VisitorDeck);
    }
}
