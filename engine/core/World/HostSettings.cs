using Engine.Services;
using Logging;

namespace Engine;

/// <summary>What a host is set up with.</summary>
public sealed record HostSettings
{
    /// <summary>The name under which players know the program.</summary>
    public string Name { get; init; } = "Game";

    /// <summary>The name that tells the program from all others.</summary>
    public string Identifier { get; init; } = "com.example.game";

    /// <summary>Two to four numbers with dots between them.</summary>
    public string Version { get; init; } = "1.0.0";

    /// <summary>Seconds of one fixed step: 1/60 with a presentation, 0.1 where only ticks matter.</summary>
    public float StepLength { get; init; } = 1f / 60;

    /// <summary>Takes the host's log; without one its lines go to the console.</summary>
    public Log? Log { get; init; }

    /// <summary>Where the program keeps its files; without it they last as long as the host.</summary>
    public string? DataFolder { get; init; }

    /// <summary>Where files are that come with the program and are read as they are; "resources" in the content unless given.</summary>
    public string? ResourcesFolder { get; init; }

    /// <summary>Tells what the player's machine takes for the time of day.</summary>
    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Reaches other machines.</summary>
    public IWebClient Web { get; init; } = new HttpWebClient();

    /// <summary>The player's desktop.</summary>
    public IShell Shell { get; init; } = new HeadlessShell();
}
