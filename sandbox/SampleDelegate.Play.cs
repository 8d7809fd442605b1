using Engine;
using Logging;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Sample.Animators;
using Taloran.Sample.Game;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample;

// Starts, restarts and shows battles.
public sealed partial class SampleDelegate
{
    private const float FogFadeTime = 0.5f;

    private BattleFactories _battles = null!;
    private IGameplay? _playerGameplay;
    private IGameplay? _opponentGameplay;
    private SampleGameplayViewController? _viewController;

    private (Preferences.Deck Player, Preferences.Deck Other) Decks =>
        Preferences.Team == Team.Home ? (Preferences.HomeDeck, Preferences.VisitorDeck) : (Preferences.VisitorDeck, Preferences.HomeDeck);

    private MapData SelectedMap => _gameData.MapDataset.FirstOrDefault(static map => map.Key == Preferences.Map) ?? _gameData.MapDataset.First();

    /// <summary>Starts a battle with the current settings.</summary>
    public void Play()
    {
        _battles = BattleFactories.Create(_gameData, Preferences.UpgradeRatio is > 0 and var ratio ? ratio : AttributeScaling.UpgradeFactor, _createTransport);
        switch (Preferences.Mode)
        {
            case Preferences.PlayMode.Alone:
                StartLocal(_battles.Matches.CreateMulti(
                    SelectedMap, CreatePlayerProfile("Player", Decks.Player), CreatePlayerProfile("Opponent", Decks.Other)));
                break;
            case Preferences.PlayMode.Practice:
                StartLocal(_battles.Matches.CreatePractice(SelectedMap, CreatePlayerProfile("Player", Decks.Player), CreateBotProfile("Trainer", Decks.Other)));
                break;
            case Preferences.PlayMode.Host:
                if (StartServer())
                    StartClient(LocalHost);
                break;
            case Preferences.PlayMode.Client:
                StartClient(Preferences.Host);
                break;
            case Preferences.PlayMode.Server:
                StartServer();
                break;
        }
    }

    /// <summary>Ends the current battle, if any, and shows the set-up screen.</summary>
    public void RestartSetup() => Restart(playAgain: false);

    /// <summary>Ends the current battle, if any, and starts a new one.</summary>
    public void ReloadSetup() => Restart(playAgain: true);

    /// <summary>Switches the player to the other team.</summary>
    public void SwitchController()
    {
        if (_viewController == null)
            return;
        var controller = _viewController.View.Controller;
        var team = controller.LocalTeam.Opposite();
        if ((team == Team.Visitor ? _opponentGameplay : _playerGameplay) is not { } gameplay)
            return;
        controller.Bind(team, gameplay);
        ShowController(team);
    }

    private void ToggleFog()
    {
        if (_playerGameplay?.Presentation is not { } battle)
            return;
        battle.FogOfWar = !battle.FogOfWar;
        if (battle.FogOfWar)
            battle.Camera?.RestoreFog(FogFadeTime);
        else
            battle.Camera?.RevealFog(FogFadeTime);
    }

    private void ShowController(Team team)
    {
        _switchControllerText.Content = $"{team}".ToUpperInvariant();
        _switchControllerButton.Sprite = team == Team.Home ? _home.Button.Sprite : _visitor.Button.Sprite;
    }

    private void StartLocal(Match match)
    {
        Logger.LogInfo(LogTag, $"Starting local game with team {Preferences.Team}.");
        var room = new RoomFactory(_gameData).CreateLocalRoom();
        room.OnStarted += started => SpawnTroops(room, started);
        var gameplay = _battles.Gameplays.CreateLocalGameplay(room, WithOptions(match), null, Preferences.Team);
        Present(gameplay, _battles.Gameplays.CreateLocalOpponentGameplay(gameplay));
    }

    /// <summary>Returns the same match with the rules that the developer has chosen.</summary>
    private static Match WithOptions(Match match) => match.WithRules(match.Rules with { Timeout = Preferences.Timeout, FogOfWar = Preferences.FogOfWar });

    /// <summary>Puts each deck's initial troops next to the team's castle.</summary>
    private static void SpawnTroops(IRoom room, Match match)
    {
        foreach (var player in match.Players)
        {
            if (player.Profile.Deck is not ExtendedDeck deck)
                continue;
            var castle = match.Map.Graph.GetCastleNodes(player.Team).First().Id;
            foreach (var card in deck.BarrackCards.Where(card => deck.GetAmount(card) > 0))
            {
                var data = new SpawnActionData(card.CardData.BarrackData.SpawnEntity.Key, castle, deck.GetAmount(card));
                room.Simulation.ActionQueue.Enqueue(room.ActionFactory.CreateSpawnAction(0, 0, player.Team, data));
            }
        }
    }

    private void Present(IGameplay gameplay, IGameplay? opponent)
    {
        (_playerGameplay, _opponentGameplay) = (gameplay, opponent);
        _switchControllerButton.Object.ActiveSelf = opponent != null;
        _textureReloadButton.ActiveSelf = Preferences.FlipModeEnabled;
        if (Preferences.FlipModeEnabled)
            FlipTextures.Bind(gameplay.State);
        gameplay.Load();
        _viewController = new SampleGameplayViewController(
            _library.Template("GameplayView"),
            gameplay,
            () => new ResultsViewController(_library.Template("ResultsView")),
            () => new GenericPopupViewController(_library.Template("GenericPopupView")));
        _viewController.LeaveAction += RestartSetup;
        _viewController.Present();
        SceneAudio.Instance.PlayMusicForScene(SceneContext.State.Gameplay);
        (_setup.ActiveSelf, _panel.ActiveSelf) = (false, true);
        if (_notice != null)
            _notice.Object.ActiveSelf = false;
    }

    private void Restart(bool playAgain)
    {
        Logger.LogInfo(LogTag, "Restarting sample scene.");
        // Deferred because the caller may be one of the objects that are destroyed.
        Host.Post(() =>
        {
            _viewController?.Destroy();
            _viewController = null;
            _clientSession?.Stop();
            _serverSession?.Stop();
            Open(Host, _library, _createTransport)._playsAtOnce = playAgain;
        });
    }

    private Profile CreatePlayerProfile(string name, Preferences.Deck deck) => _battles.Profiles.CreatePlayer(name, Region.Id, 0, CreateDeck(deck));

    private BotProfile CreateBotProfile(string name, Preferences.Deck deck) =>
        _battles.Profiles.CreateBot(name, Region.Id, 0, CreateDeck(deck), BotLevelEstimator.GlobalDifficultyLevel);

    private ExtendedDeck CreateDeck(Preferences.Deck deck) =>
        new(Preferences.CapLevels ? _battles.Cards.CreateCappedDeck(deck.Keys) : _battles.Cards.CreateDeck(deck.Level, deck.Keys), deck);
}
