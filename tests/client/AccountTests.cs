using Engine.Interface;
using Engine.Tests;
using Google.Protobuf.WellKnownTypes;
using Qel.Modules.Device;
using Quenda;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Tests the player's settings, name, linked account and news.</summary>
public sealed class AccountTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    private const string LinkAccount = "metagame.accountHandler.linkAccount";
    private const string RecoverAccount = "metagame.accountHandler.recoverAccount";
    private const string UpdateName = "metagame.playerHandler.updateName";

    private readonly TestGame _game = new();

    [Fact]
    public void Music_switch_mutes_the_music_but_not_the_sound_effects()
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentSettings();
        _game.Run(1);

        _game.Tap("Music");

        Assert.Equal((false, true), (Settings.MusicEnabled, Settings.SfxEnabled));
        Assert.True(_game.FindAll<AudioComponent>().Single().MusicAudioSource.Muted);
        _game.TakeScreenPictures(studio, "Settings_rich");
    }

    [Fact]
    public void Settings_do_not_offer_to_link_the_account_during_the_tutorial()
    {
        _game.EnterHome(TestAccount.CreateNew, TutorialStep.FirstBattle);
        _game.Wireframe.PresentSettings();
        _game.Run(1);

        Assert.Null(_game.Find("Connect"));
        _game.TakeScreenPictures(studio, "Settings_new");
    }

    [Fact]
    public void Open_profile_shows_the_new_card_level_when_a_card_is_upgraded()
    {
        var account = _game.EnterHome(TestAccount.CreateRich);
        account.Servers.Responses["metagame.cardHandler.upgradeCard"] = static _ => new Any();
        var card = account.Caches.CollectionCache.Get("catapult")!;
        var next = $"Lvl {card.DisplayableLevel + 1}";
        _game.Tap("Profile");
        _game.Run(0.5);
        Assert.Null(_game.Find(next));

        _game.UpgradeAt(_game.FindAll<DeckMandala>().Single().Cards.Single(slot => slot.Card == card).Object.Rectangle!.Bounds.Centre);

        Assert.NotNull(_game.Find("ChangeName"));
        Assert.NotNull(_game.Find(next));
    }

    [Fact]
    public void Escape_closes_one_popup_at_a_time_even_while_typing()
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Tap("Profile");
        _game.Run(0.5);
        _game.Tap("ChangeName");
        _game.Run(0.5);

        foreach (var open in new[] { 1, 0 })
        {
            _game.Host.Interface.PressKey("Escape");
            _game.Host.Interface.PressEditKey(EditKey.Escape);
            _game.Run(0.5);
            Assert.Equal(open, _game.FindAll<AnimatedView>().Count);
        }
    }

    [Theory]
    [InlineData("722", "Version: 1.0.0 722")]
    [InlineData("0", "Version: 1.0.0")]
    public void Settings_show_the_build_number_if_it_is_known(string number, string shown)
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentSettings();

        _game.Host.Find<SettingsView>()!.SetupInfo("7d5f4d0e", "1.0.0", number);

        Assert.NotNull(_game.Find(shown));
    }

    [Fact]
    public void Account_can_be_linked_to_and_unlinked_from_Facebook()
    {
        var account = EnterWithFacebook();
        account.Servers.Responses[LinkAccount] = static _ => new SimpleResponse();

        _game.Tap("Connect");
        _game.Run(0.5);
        Assert.NotNull(_game.Find("XP: 400"));
        _game.Tap("Disconnect");

        Assert.NotNull(_game.Find("Not Synced"));
    }

    [Fact]
    public void Account_is_linked_to_Facebook_even_if_the_response_is_lost()
    {
        var account = EnterWithFacebook();
        account.Servers.Responses[LinkAccount] = static _ => new QuendaError("408", "lost");
        account.Servers.Responses[RecoverAccount] = _ => new RecoverAccountResponse { AccessToken = "new", Id = account.Caches.PlayerCache.PublicId };

        _game.Tap("Connect");
        _game.Run(1);

        Assert.NotNull(_game.Find("Disconnect"));
        Assert.Null(_game.Find("Account Recover"));
    }

    [Fact]
    public void Failed_link_to_Facebook_shows_an_error_but_the_game_stays_online()
    {
        var account = EnterWithFacebook();
        account.Servers.Responses[LinkAccount] = account.Servers.Responses[RecoverAccount] = static _ => new QuendaError("KAR-401", "no");

        _game.Tap("Connect");
        _game.Run(1);

        Assert.NotNull(_game.Find("Failed to connect account with Facebook."));
        Assert.NotNull(_game.Find("Not Synced"));
        Assert.True(account.Client.IsConnected);
    }

    [Theory]
    [InlineData("OK", "RecoverAccount")]
    [InlineData("Cancel", null)]
    public void Game_switches_to_the_account_linked_to_Facebook_only_if_the_player_confirms(string answer, string? restart)
    {
        var account = EnterWithFacebook();
        account.Servers.Responses[LinkAccount] = static _ => new QuendaError("409", "linked");
        account.Servers.Responses[RecoverAccount] = static _ => new RecoverAccountResponse
        {
            AccessToken = "other",
            Id = "other-id",
            Name = "<b>Maelis",
            Experience = 950,
        };

        _game.Tap("Connect");
        _game.Run(1);
        _game.TakePictures(studio, "Account_conflict");
        _game.Tap(answer);
        _game.Run(0.5);

        Assert.Equal(restart, account.Restarts.SingleOrDefault());
        Assert.Equal(restart == null, !_game.Host.Service<FacebookSdk>().IsLoggedIn);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(9)]
    public void Opening_the_news_marks_every_item_as_read(int count)
    {
        _game.EnterHome(TestAccount.CreateRich);
        var inbox = new InboxConfig
        {
            Messages =
            [
                .. Enumerable.Range(1, count).Select(static i => new InboxMessage(
                    $"Season {i} has begun", "New rivals wait in your league. " + string.Concat(Enumerable.Repeat("Win battles and climb to the top for a prize. ", i % 3)), $"season{i}")),
            ],
        };
        Assert.Equal(count, inbox.NewsCount);

        _game.Wireframe.PresentNews(inbox);
        _game.Run(1.5);

        Assert.Equal(0, inbox.NewsCount);
        Assert.Equal(count == 0, _game.Find("There is no news today.") != null);
        _game.TakeScreenPictures(studio, $"News_{count}");
    }

    [Theory]
    [InlineData("Jo", false)]
    [InlineData("Jo   ", false)]
    [InlineData("Joe", true)]
    [InlineData("Fifteen letters", true)]
    [InlineData("Sixteen letters!", false)]
    [InlineData(" Fifteen letters  ", true)]
    public void Player_name_needs_3_to_15_characters_after_trimming_spaces(string name, bool accepted)
    {
        var account = OpenNamePopup();
        account.Servers.Responses[UpdateName] = static _ => new Any();

        EnterName(name);

        Assert.Equal(accepted ? name.Trim() : "Rowan", account.Caches.PlayerCache.Name);
        Assert.Equal(accepted, _game.Find("YOUR NAME") == null);
    }

    [Fact]
    public void Warning_about_a_short_name_disappears_once_the_player_types_more()
    {
        var account = OpenNamePopup();
        account.Servers.Responses[UpdateName] = static _ => new Any();

        EnterName("Jo");
        Assert.NotNull(_game.Find("Too short: use at least 3 characters."));
        _game.Host.Interface.Type("e");
        Assert.NotNull(_game.Find("Use 3 to 15 characters."));
        _game.Tap("OK");
        _game.Run(1);

        Assert.Equal("Joe", account.Caches.PlayerCache.Name);
    }

    [Fact]
    public void Rejected_name_stays_in_the_text_field_for_the_player_to_edit()
    {
        var account = OpenNamePopup();
        _game.TakeScreenPictures(studio, "Name");
        account.Servers.Responses[UpdateName] = static _ => new QuendaError("400", "taken");

        EnterName("Maelis");
        _game.Run(3);

        Assert.NotNull(_game.Find("An error occurred while changing your name."));
        _game.Tap("OK");
        _game.Run(0.5);
        Assert.Equal("Maelis", _game.FindAll<TextInput>().Single().Content);
    }

    [Fact]
    public void Text_field_ignores_keys_while_an_error_message_covers_it()
    {
        var account = OpenNamePopup();
        account.Servers.Responses[UpdateName] = static _ => new QuendaError("400", "taken");
        _game.FindAll<TextInput>().Single().Content = "Maelis";

        _game.Host.Interface.PressEditKey(EditKey.Enter);
        _game.Host.Interface.PressEditKey(EditKey.Enter);
        _game.Run(3);
        _game.Host.Interface.Type("x");

        Assert.Single(_game.FindAll<Text>(), static text => text.Content == "An error occurred while changing your name.");
        Assert.Equal("Maelis", _game.FindAll<TextInput>().Single().Content);
    }

    public void Dispose() => _game.Dispose();

    private TestAccount EnterWithFacebook()
    {
        _game.Host.Service<FacebookSdk>().Ask = static () => Task.FromResult(new FacebookLoginResult(null, new FacebookToken("friend", "token")));
        var account = _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentSettings();
        _game.Run(1);
        return account;
    }

    private TestAccount OpenNamePopup()
    {
        var account = _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.ViewControllerFactory.CreateChangeNameViewController(_game.Wireframe, isTutorial: false)
            .PresentOver(_game.Wireframe.CurrentViewController!);
        _game.Run(1);
        return account;
    }

    private void EnterName(string name)
    {
        _game.FindAll<TextInput>().Single().Content = name;
        _game.Tap("OK");
        _game.Run(1);
    }
}
