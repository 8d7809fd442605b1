/*
 * Asks the chest cache for a free and a victory chest in each late frame, passing the player's
 * arena as it is at that moment.
 */
using Engine.Scenes;
using Taloran.Client.Metagame.Cache;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Views.Home;

/// <summary>Adds free chests and victory chests when they are due and there is room.</summary>
public sealed class ChestWatcher : Component
{
    private PlayerCache? _playerCache;
    private ChestCache _chestCache = null!;

    public void Setup(PlayerCache playerCache, ChestCache chestCache) => (_playerCache, _chestCache) = (playerCache, chestCache);

    protected override void OnLateFrame()
    {
        // Frames may come before Setup, when neither cache is set.
        if (_playerCache == null)
            return;
        _chestCache.ReceiveChestIfDue(ChestCategory.Free, _playerCache.Arena);
        _chestCache.ReceiveChestIfDue(ChestCategory.Victory, _playerCache.Arena);
    }
}
