using Qel.Modules;
using Taloran.Client.App;

namespace Taloran.Client.Tests;

/// <summary>The whole game as players start it.</summary>
public sealed class TestProgram : TestWindow
{
    private readonly RealServers _servers;

    /// <param name="servers">Their clock follows this game's.</param>
    public TestProgram(RealServers servers, string folder) : base(servers.OpenWeb(), folder)
    {
        _servers = servers;
        ModuleStartUp.Register(Host);
        Host.StartUp.Run(() => Host.Build("Application", root => root.Add(new AppDelegate(TestGame.Library, () => servers.Connect(new Random(7))))));
    }

    protected override void Pass(double seconds) => _servers.Advance(this, seconds);
}
