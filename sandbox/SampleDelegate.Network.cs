using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Engine.Scenes;
using Logging;
using Taloran.Client.Game;
using Taloran.Client.Views.Common;
using Taloran.Sample.Game;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Util;

namespace Taloran.Sample;

// Starts and joins battles over the local network.
public sealed partial class SampleDelegate
{
    private const string LocalHost = "localhost";
    private const int ResultsMilliseconds = 10_000;
    private const int NoticeOrder = 2;

    [Authored(Optional = true)]
    private int _port = 7788;

    private Func<ITransport>? _createTransport;
    private ServerSession? _serverSession;
    private ClientSession? _clientSession;
    private GenericPopupView? _notice;

    /// <summary>Starts the battle with the players who have joined so far.</summary>
    public void ForceServerSession() => _serverSession?.DoReady();

    private bool StartServer()
    {
        Logger.LogInfo(LogTag, $"Starting server game on port {_port}.");
        var map = SelectedMap;
        var server = _battles.Networks.CreateServer(_port);
        var room = new RoomFactory(_gameData).CreateRemoteRoom(server, enableCheats: true);
        room.OnStarted += match => SpawnTroops(room, match);
        _serverSession = new ServerSession(server, room, map, _gameData.CardDataset);
        _serverSession.OnReady += (home, visitor) =>
            room.Start(WithOptions(_battles.Matches.CreateMulti(map, CreatePlayerProfile("Home", home), CreatePlayerProfile("Visitor", visitor))));
        if (Preferences.Mode == Preferences.PlayMode.Server)
        {
            _serverSession.OnReady += (_, _) => ShowNotice("The battle has started.");
            room.OnFinished += _ => AsyncUtils.DelayAsyncActionMillis(RestartServer, ResultsMilliseconds).Detach();
        }
        if (_serverSession.Start())
        {
            ShowNotice($"Others can join at {NetworkUtils.LocalAddress}.");
            return true;
        }
        _serverSession = null;
        room.Shutdown();
        ShowNotice("This computer already hosts a battle.");
        return false;
    }

    private void StartClient(string host)
    {
        Logger.LogInfo(LogTag, $"Starting client game on {host}:{_port} with team {Preferences.Team}.");
        var client = _battles.Networks.CreateClient(host, _port, PresentationWorld.Find);
        _clientSession = new ClientSession(client, Decks.Player, Preferences.Team, _gameData);
        _clientSession.OnReady += (homeDeck, visitorDeck, map, team) =>
        {
            var (home, visitor) = (CreatePlayerProfile("Home", homeDeck), CreatePlayerProfile("Visitor", visitorDeck));
            var match = team == Team.Home ? _battles.Matches.CreateMulti(map, home, visitor) : _battles.Matches.CreateMulti(map, visitor, home);
            Present(_battles.Gameplays.CreateRemoteGameplay(client, "", WithOptions(match), team), null);
        };
        _clientSession.OnRejected += () => ShowNotice("The two games differ. Update both, then try again.");
        if (_serverSession == null)
        {
            var search = $"Looking for a battle at {host}...";
            client.OnConnected += () => ShowNotice("Waiting for another player...");
            client.OnDisconnected += () => ShowNotice(search);
            ShowNotice(search);
        }
        _clientSession.Start();
    }

    /// <summary>Restarts the server for the next battle unless the sandbox has been closed or restarted in the meantime.</summary>
    private void RestartServer()
    {
        if (this.Exists())
            ReloadSetup();
    }

    /// <summary>Shows a message over the set-up screen unless the battle is already visible.</summary>
    private void ShowNotice(string message)
    {
        if (_viewController != null)
            return;
        if (_notice == null)
        {
            _notice = Host.Instantiate(_library.Template("GenericPopupView"), Scene).Get<GenericPopupView>()!;
            _notice.Get<Canvas>()!.Order = NoticeOrder;
        }
        _notice.Setup("NETWORK BATTLE", message);
        if (_serverSession is { Ready: false })
            _notice.SetupTwoButtons("Start now", ForceServerSession, "Back", RestartSetup);
        else
            _notice.SetupSingleButton("Back", RestartSetup);
    }
}
