using Engine.Scenes;
using Qel;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Gives the player the chests that come by themselves, when it is time for them and there is room.</summary>
public sealed class ChestWatcher : Component
{
    private PlayerCache? _playerCache;
    private ChestCache _chestCache = null!;
    private ChestConfig _chestConfig = null!;

    public void Setup(PlayerCache playerCache, ChestCache chestCache, ChestConfig chestConfig) =>
        (_playerCache, _chestCache, _chestConfig) = (playerCache, chestCache, chestConfig);

    protected override void OnLateFrame()
    {
        if (_playerCache == null)
            return;
        Watch(_chestCache.FreeChestHelper, _chestConfig.FreeChestSlotsData, ChestSlot.ChestCategory.Free);
        Watch(_chestCache.VictoryChestHelper, _chestConfig.VictoryChestSlotsData, ChestSlot.ChestCategory.Victory);
    }

    /// <summary>Adds one chest at the most. The next one is due a period after this one was, however long the player was away.</summary>
    private void Watch(ChestHelper? timer, ChestSlotData places, ChestSlot.ChestCategory category)
    {
        if (timer == null || timer.ToBeReceivedAt > AppDateTime.UtcNow)
            return;
        var held = (category == ChestSlot.ChestCategory.Free ? _chestCache.FreeChests : _chestCache.VictoryChests).Count;
        timer.ToBeReceivedAt = held + 1 < places.Slots ? timer.ToBeReceivedAt + places.Period : DateTime.MaxValue;
        if (held < places.Slots)
            _chestCache.AddChest(ChestSlot.CategoryToString(category), _playerCache!.Arena, category);
    }
}
