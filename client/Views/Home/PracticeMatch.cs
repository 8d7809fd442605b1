using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Views.Home;

/// <summary>A battle against a bot with the player's own deck, without any reward.</summary>
public static class PracticeMatch
{
    public static void Start(SceneWireframe wireframe, CacheCollection caches, BattleFactories battles)
    {
        var player = caches.PlayerCache;
        var profile = battles.Profiles.CreatePlayer(player.Name, player.Locale, player.Score, player.Level, caches.CollectionCache.Cards);
        var match = battles.Matches.CreatePractice(player.Arena, profile, BotLevelEstimator.GlobalDifficultyLevel);
        var gameplay = battles.Gameplays.CreateLocalGameplay(match, null, Team.Home);
        gameplay.OnFinished += static result => Analytics.FinishPracticeMatch(result);
        wireframe.PresentGameplay(gameplay);
        Analytics.StartPracticeMatch();
    }
}
