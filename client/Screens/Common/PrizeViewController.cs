using Engine.Content;
using Engine.Loop;
using Taloran.Client.Views.Core;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Common;

/// <summary>Closes by a tap anywhere.</summary>
/// <param name="shortestTime">Seconds before that, so that nobody who taps on and on misses what he has won.</param>
public abstract class PrizeViewController<T>(Template template, float shortestTime) : CloseableViewController<T>(template) where T : PrizeView
{
    protected override void OnPresent() => AsyncUtils.DelayAsyncAction(() => View.CloseAction += () => Close(), shortestTime, CancellationToken).Detach();

    protected override void OnDismiss()
    {
    }
}
