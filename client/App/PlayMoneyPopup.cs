using Engine;
using Qel.Modules.Device;
using Taloran.Client.Views.Core;

namespace Taloran.Client.App;

/// <summary>Asks players to pay with play money, in words that nobody can take for a real payment.</summary>
public static class PlayMoneyPopup
{
    /// <summary>Lets the store of a host ask over whatever screen is shown.</summary>
    public static void Install(EngineHost host, SceneWireframe wireframe, BasicViewControllerFactory factory) =>
        host.Service<PlayMoney>().Ask = (product, price) => Ask(wireframe.CurrentViewController!, factory, product, price);

    private static Task<PlayMoneyAnswer> Ask(ViewController screen, BasicViewControllerFactory factory, string product, string price)
    {
        var decision = new TaskCompletionSource<PlayMoneyAnswer>(TaskCreationOptions.RunContinuationsAsynchronously);
        var answer = PlayMoneyAnswer.Cancelled;
        var popup = factory.CreateGenericPopupViewController();
        popup.Setup("Play Money", $"{product}: {price}\n\nNo real money is spent.");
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
