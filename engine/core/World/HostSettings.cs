using Engine.Services;
using Logging;

namespace Engine;

public sealed record HostSettings
{
    /// <summary>The program's name, as players see it.</summary>
    public string Name { get; init; } = "Game";

    /// <summary>The unique name of the program.</summary>
    public string Identifier { get; init; } = "com.example.game";

    /// <summary>The version that players see, such as "1.0.0".</summary>
    public string Version { get; init; } = "1.0.0";

    /// <summary>The length of a fixed step in seconds. Servers use the length of a tick.</summary>
    public float StepLength { get; init; } = 1f / 60;

    /// <summary>The host's log. By default, it is written to the console.</summary>
    public Log? Log { get; init; }

    /// <summary>The folder for the program's files. By default, this is a temporary folder that is deleted with the host.</summary>
    public string? DataFolder { get; init; }

    /// <summary>
    /// The folder for files that come with the program and are not processed by the engine. By default, this is "resources" in the
    /// content folder.
    /// </summary>
    public string? ResourcesFolder { get; init; }

    /// <summary>The clock of the player's computer.</summary>
    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Sends HTTP requests.</summary>
    public IWebClient Web { get; init; } = new HttpWebClient();

    /// <summary>The player's desktop.</summary>
    public IShell Shell { get; init; } = new HeadlessShell();
}
