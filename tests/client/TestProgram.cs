using Engine.Content;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;

namespace Taloran.Client.Tests;

/// <summary>The complete game as players start it.</summary>
public sealed class TestProgram : TestWindow
{
    private readonly RealServers _servers;

    /// <param name="servers">The servers. Their clock follows that of this game.</param>
    /// <param name="library">The game's content, or null for the shipped content.</param>
    public TestProgram(RealServers servers, string folder, ContentLibrary? library = null) : base(servers.CreateWebClient(), folder)
    {
        _servers = servers;
        ModuleStartUp.Register(Host);
        Host.StartUp.Run(() => Host.Build("Application", root => root.Add(new AppDelegate(library ?? TestGame.Library, () => servers.Connect(new Random(7))))));
    }

    /// <summary>Skips the tutorial and waits for the home page.</summary>
    /// <param name="declinesName">Whether the player declines to enter a name.</param>
    public void EnterHome(bool declinesName = true)
    {
        for (var tutorial = new TutorialCache(); !tutorial.TutorialDone;)
            tutorial.Skip();
        RunUntil(() => Find("STORE") != null || Find("ACCEPT") != null, within: 30);
        Run(1);
        TryTap("ACCEPT");
        Run(1);
        if (!declinesName)
            return;
        TryTap("CANCEL");
        Run(0.5);
    }

    protected override void Advance(double seconds) => _servers.Advance(this, seconds);
}
