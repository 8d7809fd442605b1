using Microsoft.Extensions.Time.Testing;
using Qel.Modules;
using Taloran.Client.App;

namespace Taloran.Client.Tests;

/// <summary>The whole game as players start it.</summary>
public sealed class TestProgram : TestWindow
{
    /// <param name="serverTime">The servers' clock, which this game turns.</param>
    public TestProgram(GameServers servers, FakeTimeProvider serverTime, string folder) : base(servers, folder)
    {
        Host.Receiving += () =>
        {
            if (Now > serverTime.GetUtcNow())
                serverTime.SetUtcNow(Now);
            // The servers are real and need real time to answer.
            if (Online)
                Thread.Sleep(1);
        };
        ModuleStartUp.Register(Host);
        Host.StartUp.Run(() => Host.Build("Application", root => root.Add(new AppDelegate(TestGame.Library, servers.CreateClient))));
    }

    /// <summary>Whether the game talks to its servers.</summary>
    public bool Online { get; set; }
}
