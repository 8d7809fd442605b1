using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class MessageTests : IDisposable
{
    private readonly TestGame _game = new();
    private readonly SceneObject _page;

    public MessageTests()
    {
        _game.Run(0.1);
        _page = _game.AddPage();
    }

    [Fact]
    public void Toasts_appear_one_after_another_without_duplicates()
    {
        var toasts = _game.Host.Instantiate(TestGame.Library.Template("Toasts"), parent: _page);
        var view = toasts.Get<FeedbackMessageView>()!;
        var ended = "";

        view.ShowMessage("A", 2, () => ended += "a");
        _game.Run(1);
        view.ShowMessage("A", 2, () => ended += "A");
        view.ShowErrorMessage("B", 1, () => ended += "B");
        view.ShowErrorMessage("B", 1, () => ended += "b");
        view.ShowMessage("", 1, () => ended += "-");
        view.ShowMessage("C", 1, () => ended += "C");

        _game.Run(1.9);
        Assert.Equal(("A", ""), (Shown(), ended));
        _game.Run(0.2);
        Assert.Equal(("AB", "A"), (Shown(), ended));
        _game.Run(1);
        Assert.Equal(("B", "AB"), (Shown(), ended));
        _game.Run(1);
        Assert.Equal(("C", "AB-"), (Shown(), ended));
        _game.Run(2);
        Assert.Equal(("", "AB-C"), (Shown(), ended));

        string Shown() => string.Concat(toasts.Children.Where(t => t.Active && t.Get<CanvasGroup>()!.Alpha > 0).Select(t => t.GetBelow<Text>()!.Content));
    }

    [Fact]
    public void New_countdown_cancels_the_callback_of_the_previous_one()
    {
        var countdown = _game.Host.Instantiate(TestGame.Library.Template("Countdown"), parent: _page);
        var (view, word) = (countdown.Get<CountdownView>()!, countdown.GetBelow<Text>(includeInactive: true)!);
        var ended = "";

        view.Show("TIME OUT", 3, 0.5f, () => ended += "word");
        _game.Run(1);
        view.Show(3, () => ended += "3");
        _game.Run(0.9);
        Assert.Equal(("3", Engine.Color.Parse("#FF6A4D"), ""), (word.Content, word.Color, ended));
        _game.Run(3);
        Assert.Equal(("3", 0), (ended, word.Color.A));

        view.Show(61);
        _game.Run(0.5);
        Assert.Equal(0, word.Color.A);
    }

    public void Dispose() => _game.Dispose();
}
