using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Progress;

/// <summary>One arena on the road through all arenas.</summary>
public sealed class ArenaBadgeController : CellView
{
    [Authored]
    private SceneObject _arenaUnlocked = null!;

    [Authored]
    private SceneObject _arenaCurrent = null!;

    [Authored]
    private SceneObject _arenaLocked = null!;

    [Authored]
    private Text _arenaMinTrophies = null!;

    [Authored]
    private Text _arenaNumberText = null!;

    [Authored]
    private SceneObject _selectedBg = null!;

    public enum ArenaBadgeState
    {
        Unlocked = 0,
        Current = 1,
        Locked = 2,
    }

    public int ArenaNumber { get; private set; }

    public void SetupBadge(ArenaData arena, ArenaBadgeState state)
    {
        ArenaNumber = arena.Number;
        (_arenaUnlocked.ActiveSelf, _arenaCurrent.ActiveSelf, _arenaLocked.ActiveSelf) =
            (state == ArenaBadgeState.Unlocked, state == ArenaBadgeState.Current, state == ArenaBadgeState.Locked);
        _arenaMinTrophies.Content = $"{StringUtils.GetSpacedString(arena.MinScore)}+";
        _arenaNumberText.Content = state == ArenaBadgeState.Locked ? "" : $"{arena.Number}";
    }

    public void SetSelected(bool selected) => _selectedBg.ActiveSelf = selected;
}
