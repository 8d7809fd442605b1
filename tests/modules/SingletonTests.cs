/*
 * Checks the life of a self-creating manager, using Jukebox as the sample, and what quitting does
 * to the game. Jukebox.Instance is read through Evaluate, which enters the host's context, and the
 * manager is built from a template found under the type's full name.
 */
using Engine.Content;

namespace Qel.Modules.Tests;

public sealed class SingletonTests : IDisposable
{
    private readonly TestDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Fact]
    public void Singleton_is_created_on_first_use_and_again_after_a_reset()
    {
        // No template is registered yet, so the first read yields null. The reads after the next
        // statement build the object and take volume 7 from the XML.
        Assert.Null(_device.Evaluate(static () => Jukebox.Instance));
        _device.Host.Service<ModuleSettings>().Templates = ContentLibrary.Parse(
            [$"""<Templates><Template name="{typeof(Jukebox).FullName}"><Jukebox volume="7" /></Template></Templates>"""], typeof(Jukebox).Assembly);

        var jukebox = _device.Evaluate(static () => Jukebox.Instance)!;
        Assert.Equal((7, typeof(Jukebox).FullName), (jukebox.Volume, jukebox.Object.Name));
        Assert.Same(jukebox, _device.Evaluate(static () => Jukebox.Instance));
        Assert.Throws<InvalidOperationException>(() => _device.Host.Create("Second").Add<Jukebox>());

        _device.Run(Jukebox.Reset);
        Assert.NotSame(jukebox, _device.Evaluate(static () => Jukebox.Instance));
        _device.Run(Jukebox.Reset);
        // The reset before this leaves no instance, so the last read would have to create one;
        // after quitting it gives null although the template still exists.
        _device.Host.Application.Quit();
        Assert.Null(_device.Evaluate(static () => Jukebox.Instance));
    }

    [Fact]
    public void Quitting_minimises_the_game_instead_of_closing_it()
    {
        _device.StartGame();
        _device.Run(QuitUtil.Quit);
        Assert.True(((Engine.Services.HeadlessShell)_device.Host.Shell).Minimised);
        Assert.False(_device.Host.Application.Ended);
    }
}

public sealed class Jukebox : AutoLoadManager<Jukebox>
{
    public int Volume { get; set; }
}
