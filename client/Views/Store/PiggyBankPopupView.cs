using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Store;

public sealed class PiggyBankPopupView : AnimatedView
{
    public event Action? OnPurchaseAttemptAction;

    [Authored]
    public PiggyBankContent Content { get; private set; } = null!;

    public void OnPurchaseAttemptClick() => OnPurchaseAttemptAction?.Invoke();
}
