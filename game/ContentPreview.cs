using Engine;
using Engine.Audio;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Services;
using Logging;
using Qel.Modules;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Sample;
using Taloran.Shared.Game.Data;
using Preferences = Taloran.Sample.Utils.Preferences;

namespace Taloran;

/// <summary>Lets authors preview a card, map, screen or other content by its name. Stores nothing.</summary>
internal static class ContentPreview
{
    // The number of troops that the previewed card has on the field at the start, so that authors see them immediately.
    private const int InitialTroops = 8;

    public static int Show(string name)
    {
        // Hides further messages so that the warnings about the content are the last thing that authors read.
        Logger.LogLevel = Logger.Type.ERROR;
        var library = GameProgram.LoadContent();
        var game = GameData.Of(library);
        if (game.CardDataset.Map.GetValueOrDefault(name) is { Selectable: true })
            return ShowBattle(library, () => Preferences.HomeDeck = Preferences.HomeDeck with
            {
                Cards = [new(name, 1, InitialTroops), .. Preferences.HomeDeck.Cards.Where(card => card.Key != name).Take(5)],
            });
        // Collectors are part of every deck, so there is nothing to choose.
        if (game.CardDataset.Map.GetValueOrDefault(name) is CollectorCardData)
            return ShowBattle(library, static () => { });
        if (library.Find<MapData>(name) != null)
            return ShowBattle(library, () => Preferences.Map = name);
        if (Array.FindIndex(game.MatchDataset.TutorialMatches, match => match.Name == name) is >= 0 and var lesson)
            return ShowGame(library, game, (TutorialStep)lesson, arena: 1);
        if (library.Find<ArenaInfoData>(name) is { } arena)
            return ShowGame(library, game, TutorialStep.Completed, arena.Number);
        if (library.Find<ChestData>(name) != null)
            return ShowGame(library, game, TutorialStep.Completed, arena: null, name);
        if (library.Templates.GetValueOrDefault(name) is { } template)
            return ShowAlone(library, (host, ground) => host.Instantiate(template, parent: template.Has<Canvas>() ? null : ground).ActiveSelf = true);
        if (library.Find<Sprite>(name) is { } sprite)
            return ShowAlone(library, (host, ground) => host.Build(name, picture => picture.Add(new Image { Sprite = sprite }), parent: ground));
        if (library.Find<AudioClip>(name) is { } clip)
            return ShowAlone(library, (_, ground) => ground.Get<Button>()!.Clicked += () => SceneAudio.Instance.PlaySfx(clip));
        var known = library.All<DataAsset>()
            .Where(static data => data is CardData or MapData or ArenaInfoData or ChestData or Sprite or AudioClip)
            .Select(static data => data.Name);
        throw new ContentException(
            $"There is no troop, map, arena, chest, screen, image, sound or tutorial battle with the name '{name}'"
            + Spelling.Suggest(name, known.Concat(library.Templates.Keys)));
    }

    private static int Run(ContentLibrary library, IWebClient web, Action<EngineHost> open) =>
        GameProgram.Run(Task.FromResult(library), null, web, new Log(Console.Out) { MinKind = LogKind.Error }, (host, _) => open(host));

    private static int ShowBattle(ContentLibrary library, Action choose) => Run(library, new HttpWebClient(), host =>
    {
        using var _ = host.Enter();
        Preferences.SetUpFirstBattle();
        choose();
        SampleDelegate.Open(host, library).Play();
    });

    /// <summary>Shows something in front of the landscape that is behind all menus.</summary>
    private static int ShowAlone(ContentLibrary library, Action<EngineHost, SceneObject> show) => Run(library, new HttpWebClient(), host =>
    {
        using var _ = host.Enter();
        ClientSetup.Prepare(host, library);
        show(host, host.Instantiate(library.Template("ShowroomGround")));
    });

    /// <summary>Runs the game on temporary servers, for a player who owns everything up to an arena.</summary>
    /// <param name="arena">The number of the arena, or null for the last one.</param>
    /// <param name="chest">The type of chest that the player has won, or null for all types that players can win in battles.</param>
    private static int ShowGame(ContentLibrary library, GameData game, TutorialStep step, int? arena, string? chest = null)
    {
        var folder = Directory.CreateTempSubdirectory("taloran").FullName;
        try
        {
            var settings = new BackendSettings { Folder = folder, Port = 0, WebPort = 0, AcceptsRemotePlayers = false };
            var server = BackendServer.Start(settings, game).GetAwaiter().GetResult();
            try
            {
                var (id, token) = server.CreateUnlockedPlayer(arena, chest).GetAwaiter().GetResult();
                var address = new ServerAddress("localhost", server.Port, server.WebPort);
                using var servers = new GameServers(new ServerSettings(address, folder, Path.Combine(folder, "ca_root.crt")));
                return Run(library, servers, host => GameProgram.StartGame(host, library, servers, prepare: () =>
                {
                    Player.SwitchAccount(servers.Find().GetAwaiter().GetResult());
                    new Player().Save(token, id);
                    GDPRHelper.GrantConsent();
                    for (var tutorial = new TutorialCache(); tutorial.CurrentStep < step;)
                        tutorial.Skip();
                }));
            }
            finally
            {
                server.DisposeAsync().AsTask().GetAwaiter().GetResult();
            }
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
