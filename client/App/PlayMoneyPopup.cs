using System.Globalization;
using Engine;
using Qel.Modules.Device;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Asks players to pay with play money, in words that nobody can take for a real payment.</summary>
public static class PlayMoneyPopup
{
    /// <summary>Lets the store of a host ask over whatever screen is shown.</summary>
    public static void Install(EngineHost host, SceneWireframe wireframe, BasicViewControllerFactory factory)
    {
        var (playMoney, purse) = (host.Service<PlayMoney>(), new Purse(host));
        playMoney.Purse = purse;
        playMoney.Ask = (product, price) => Ask(wireframe.CurrentViewController!, factory, product, price, purse.Left);
    }

    private static Task<PlayMoneyAnswer> Ask(ViewController screen, BasicViewControllerFactory factory, string product, string price, decimal left)
    {
        var decision = new TaskCompletionSource<PlayMoneyAnswer>(TaskCreationOptions.RunContinuationsAsynchronously);
        var answer = PlayMoneyAnswer.Cancelled;
        var popup = factory.CreateGenericPopupViewController();
        popup.Setup("Play Money", string.Create(CultureInfo.InvariantCulture, $"{product}: {price}\nYour purse: Play ${left:0.00}\nEach week brings ${Purse.EachWeek} more.\n\nNo real money is spent."));
        popup.SetupPayButtons("Cancel", () => popup.Close(), "Pay", Pay);
        // However the popup goes away, the store gets its answer.
        popup.CancellationToken.Register(() => decision.TrySetResult(answer));
        popup.PresentOver(screen);
        return decision.Task;

        void Pay()
        {
            answer = PlayMoneyAnswer.Paid;
            popup.Close();
        }
    }
}
