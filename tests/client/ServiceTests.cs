using Engine;
using Engine.Audio;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Account;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

public sealed class ServiceTests : IDisposable
{
    private readonly TestGame _game = new();

    [Fact]
    public void Music_continues_between_menus_but_changes_for_a_battle()
    {
        var music = _game.Host.MainScene.Roots.Single(root => root.Name == "Audio").Get<AudioComponent>()!.MusicAudioSource;
        var player = new MusicPlayer();
        _game.Host.Sounds.Output = player;
        SceneAudio.Instance.PlayMusicForScene(SceneContext.State.PageHolder);
        _game.Run(1);
        SceneAudio.Instance.PlayMusicForScene(SceneContext.State.Matchmaking);
        Assert.Equal(1, music.Position, 0.01f);

        SceneAudio.Instance.PlayMusicForScene(SceneContext.State.Gameplay);
        Assert.Equal(("BattleBackgroundMusic", 0), (music.Clip!.Name, music.Position));
        Assert.Single(player.Opened, music.Clip.Files.Contains);
    }

    [Fact]
    public void Switching_the_music_off_mutes_it_and_saves_the_setting()
    {
        Settings.MusicEnabled = false;
        SceneAudio.Instance.LoadSettings();
        Assert.True(_game.Host.MainScene.Roots.Single(root => root.Name == "Audio").Get<AudioComponent>()!.MusicAudioSource.Muted);
        Assert.Equal(("0", true), (_game.Host.Preferences.Get("pref_Production_musicEnabled"), Settings.SfxEnabled));
    }

    [Fact]
    public void Load_progress_is_the_average_of_its_parts()
    {
        var loaded = false;
        var work = new TaskCompletionSource();
        var progress = new LoadProgressAverage(new FakeLoadProgress(1), new TaskLoadProgress(() => loaded, 1.5f));
        progress.Add(new AsyncOperationProgress(work.Task));

        _game.Run(0.3);
        Assert.Equal((0.3f + 0.75f * 0.2f) / 3, progress.LoadProgress, 0.01f);
        loaded = true;
        _game.Run(1.3);
        Assert.Equal(2 / 3f, progress.LoadProgress, 0.001f);
        work.SetResult();
        Assert.Equal(1, progress.LoadProgress);
    }

    [Fact]
    public void Game_asks_for_a_rating_after_two_victories_but_stops_after_three_refusals()
    {
        var account = _game.EnterHome(TestAccount.CreateRich);
        Rating.Initialize(account.Caches.PlayerCache, _game.BasicVcFactory);
        Assert.False(Rating.ShouldRequest(), "There is nowhere to rate it yet.");
        Configurations.RegisterScope("client-config", new BaseConfig { AndroidRatingLink = "https://ratings.example/" });
        for (var answer = 0; answer < 3; answer++)
        {
            Assert.True(Rating.ShouldRequest());
            Rating.CheckRatingRequest(_game.Wireframe.CurrentViewController!);
            _game.Run(0.5);
            _game.Tap("No");
            _game.Run(0.5);
        }
        Assert.False(Rating.ShouldRequest());

        Rating.Reset();
        EnvPlayerPrefs.SetInt("declinedRequests", -1);
        account.Caches.PlayerCache.UpdateCache(TestAccount.NewState.Player, new() { Victories = 1 });
        Assert.False(Rating.ShouldRequest());
        account.Caches.PlayerCache.UpdateCache(TestAccount.NewState.Player, new() { Victories = 2 });
        Assert.True(Rating.ShouldRequest());
    }

    [Fact]
    public void Countdown_shows_the_remaining_time_and_disappears_at_the_end()
    {
        var panel = Add("TimePill");
        var (view, text, expired) = (panel.Get<TimeRemainingPanel>()!, panel.GetBelow<Text>()!, 0);
        foreach (var (seconds, shown) in new[] { (60.5, "01m 01s"), (3 * 3600 + 10, "03h "), (90, "01m 30s"), (9, "09s"), (100_000, "01d 03h") })
        {
            view.SetupWithExpirationTime(_game.Now.AddSeconds(seconds + 1 / 60.0), () => expired++);
            _game.Run(1 / 60.0);
            Assert.Equal(shown, text.Content);
        }

        view.SetupWithExpirationTime(_game.Now.AddSeconds(1), () => expired++);
        _game.Run(0.9);
        Assert.Equal((true, 0), (panel.Active, expired));
        _game.Run(1);
        Assert.Equal((false, 1), (panel.Active, expired));
    }

    [Theory]
    [InlineData(45, 100, false, 0.45f, "45/100")]
    [InlineData(1500, 20000, false, 0.075f, "1 500/20 000")]
    [InlineData(120, 100, false, 1, "120/100")]
    [InlineData(0, 0, false, 0, "0/0")]
    [InlineData(0, 0, true, 1, "MAX")]
    public void Progress_bar_shows_the_collected_amount_or_MAX(int current, int full, bool max, float fraction, string text)
    {
        var bar = Add("AmountBar");
        _game.Run(0.1);

        bar.Get<PercentageBar>()!.Setup(current, full, max);
        _game.Run(0.5);

        Assert.Equal((fraction, text), (bar.Find("Fill")!.Get<Image>()!.FillAmount, bar.GetBelow<Text>()!.Content));
        Assert.Equal((fraction == 1, max), (bar.Find("Complete")!.Active, bar.Find("Max")!.Active));
    }

    [Fact]
    public void Country_flag_lookup_ignores_case_and_has_a_default()
    {
        var flags = ClientDatasets.Instance.Flags;

        Assert.Equal(["Brazil", "Elsewhere"], new[] { "BR", "zz" }.Select(code => flags.Find(code)!.CountryName));
        Assert.Equal(["Canada", "United States"], flags.OfContinent(FlagData.Continent.UnitedStatesCanadaAndPuertoRico).Select(flag => flag.CountryName));
    }

    [Fact]
    public void Screen_templates_are_found_by_name()
    {
        IAssetBundleLibrary library = AssetBundleLibrary.GetInstance();
        Assert.True(library.LoadEssentials().IsCompletedSuccessfully);
        Assert.Equal((true, false), (library.BundleViewTemplates!.Contains("SettingsView"), library.BundleViewTemplates.Contains("NoView")));
        Assert.NotNull(_game.Host.Instantiate(library.BundleViewTemplates.LoadAsset("SettingsView")).Get<SettingsView>());
    }

    [Fact]
    public void Access_tokens_in_server_responses_are_not_logged()
    {
        var messages = new IMessage?[] { new RecoverAccountResponse { AccessToken = "a\"b", Name = "Rowan" }, null, new Value() };
        Assert.Equal(
            ["{ \"accessToken\": \"***\", \"name\": \"Rowan\" }", "[null]", "[error]"],
            messages.Select(static message => message.ProtoToString()));
    }

    [Fact]
    public void Home_page_sounds_are_muted_if_sound_effects_are_off()
    {
        var folder = Directory.CreateDirectory(Path.Combine(_game.Host.DataFolder, "templates")).FullName;
        File.WriteAllText(
            Path.Combine(folder, "sounds.xml"),
            """<Template name="Sounds"><AudioSource name="Source" /><MainMenuAudio source="#Source" buttonPress="ButtonClick" rankUp="ButtonClick" error="ButtonClick" startBattle="BattleButtonClick" /></Template>""");
        var library = ContentLibrary.Load(ContentFolder.Path, [folder], typeof(MainMenuAudio).Assembly);
        var sounds = _game.Host.Instantiate(library.Template("Sounds")).Get<MainMenuAudio>()!;
        var source = sounds.Object.GetBelow<AudioSource>()!;
        _game.Run(0.1);

        Settings.SfxEnabled = false;
        sounds.PlayStartBattle();
        Assert.Equal((true, true, "BattleButtonClick"), (source.Playing, source.Muted, source.Clip!.Name));
        sounds.Stop();
        Assert.Equal((false, false), (source.Playing, source.Enabled));
    }

    [Fact]
    public void Configuration_value_is_returned_only_for_its_own_name_and_type()
    {
        Configurations.RegisterScope("events", new InboxMessage("Harvest", null, "1"));

        Assert.Equal("Harvest", Configurations.GetScope<InboxMessage>("events")!.Title);
        Assert.Null(Configurations.GetScope<BaseConfig>("events"));
        Assert.Null(Configurations.GetScope<BaseConfig>("nobody's"));
        Assert.Contains(Environments.Env, Environments.All);
    }

    public void Dispose() => _game.Dispose();

    private SceneObject Add(string template) => _game.Host.Instantiate(TestGame.Library.Template(template), parent: _game.AddPage());

    /// <summary>Records which files were opened.</summary>
    private sealed class MusicPlayer : IAudioOutput, IVoice
    {
        public List<string> Opened { get; } = [];

        public float Volume { get; set; }

        public void PlayOnce(string file, float volume)
        {
        }

        public IVoice Play(string file, float volume, bool loops, float from)
        {
            Opened.Add(file);
            return this;
        }

        public void Stop()
        {
        }
    }
}
