using Engine.Scenes;
using Taloran.Client.Metagame.Cache;

namespace Taloran.Client.Views.Home;

/// <summary>Empties a full piggy bank when it expires.</summary>
public sealed class PiggyBankWatcher : Component
{
    private PiggyBankCache? _piggyBankCache;

    public void Setup(PiggyBankCache piggyBankCache) => _piggyBankCache = piggyBankCache;

    protected override void OnLateFrame()
    {
        if (_piggyBankCache is { PiggyBank: not null, HasExpired: true })
            _piggyBankCache.Reset();
    }
}
