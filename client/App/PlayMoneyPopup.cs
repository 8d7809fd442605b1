using System.Globalization;
using Engine;
using Qel.Modules.Device;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Asks players to confirm a payment with play money and makes clear that no real money is spent.</summary>
public static class PlayMoneyPopup
{
    /// <summary>Makes every purchase with play money open this popup over the current screen.</summary>
    public static void Install(EngineHost host, SceneWireframe wireframe, BasicViewControllerFactory factory)
    {
        var (playMoney, purse) = (host.Service<PlayMoney>(), new Purse(host));
        playMoney.Purse = purse;
        playMoney.Ask = product => Ask(wireframe.CurrentViewController!, factory, product, purse.Left);
    }

    private static Task<PlayMoneyAnswer> Ask(ViewController screen, BasicViewControllerFactory factory, PlayMoneyProduct product, decimal balance)
    {
        var decision = new TaskCompletionSource<PlayMoneyAnswer>(TaskCreationOptions.RunContinuationsAsynchronously);
        var answer = PlayMoneyAnswer.Cancelled;
        var popup = factory.CreateGenericPopupViewController();
        var missing = product.Price - balance;
        var shortfall = missing > 0 ? $"You need {Format(missing)} more.\n" : "";
        popup.Setup(
            "Play Money",
            $"{product.Name}: {product.PriceText}\nYour balance: {Format(balance)}\n{shortfall}You get ${Purse.EachWeek} every week.\n\nNo real money is spent.");
        if (missing > 0)
            popup.SetupSingleButton("OK", () => popup.Close());
        else
            popup.SetupPayButtons("Cancel", () => popup.Close(), "Pay", Pay);
        popup.SetupCloseable();
        // The store gets a result no matter how the popup is closed.
        popup.CancellationToken.Register(() => decision.TrySetResult(answer));
        popup.PresentOver(screen);
        return decision.Task;

        void Pay()
        {
            answer = PlayMoneyAnswer.Paid;
            popup.Close();
        }

        static string Format(decimal dollars) => string.Create(CultureInfo.InvariantCulture, $"Play ${dollars:0.00}");
    }
}
