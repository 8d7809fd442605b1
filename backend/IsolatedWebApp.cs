using Logging;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;

namespace Taloran.Backend;

/// <summary>Creates web applications that ignore external configuration.</summary>
internal static class IsolatedWebApp
{
    /// <summary>
    /// Creates a builder without the usual defaults. The defaults would apply any appsettings.json in the working directory and
    /// watch every folder below it (inotify).
    /// </summary>
    /// <param name="log">Receives warnings and errors. By default, this is the log of the process.</param>
    public static WebApplicationBuilder CreateBuilder(Action<KestrelServerOptions> listen, Log? log = null)
    {
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions { ContentRootPath = AppContext.BaseDirectory });
        builder.Services.AddRouting();
        builder.Logging.AddProvider(new WebLog(log ?? Log.ProcessWide)).SetMinimumLevel(LogLevel.Warning);
        builder.WebHost.UseKestrelCore().ConfigureKestrel(listen);
        return builder;
    }
}
