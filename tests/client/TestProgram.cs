using Qel.Modules;
using Taloran.Client.App;

namespace Taloran.Client.Tests;

/// <summary>The whole game as players start it.</summary>
public sealed class TestProgram : TestWindow
{
    /// <param name="servers">Their clock follows this game's.</param>
    public TestProgram(RealServers servers, string folder) : base(servers.Web, folder)
    {
        Host.Receiving += () =>
        {
            servers.Follow(Now);
            // The servers are real and need real time to answer.
            if (Online)
                Thread.Sleep(1);
        };
        ModuleStartUp.Register(Host);
        Host.StartUp.Run(() => Host.Build("Application", root => root.Add(new AppDelegate(TestGame.Library, () => servers.Connect(new Random(7))))));
    }

    /// <summary>Whether the game talks to its servers.</summary>
    public bool Online { get; set; }
}
