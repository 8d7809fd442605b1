using Logging;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;

namespace Taloran.Backend;

/// <summary>Sets up web servers that obey their code alone.</summary>
internal static class IsolatedWebApp
{
    /// <summary>
    /// Begins without the usual defaults: they would take orders from any appsettings.json in the folder in which the
    /// program was started, and watch (inotify) every folder below it.
    /// </summary>
    /// <param name="log">Hears what goes wrong; unless told otherwise, that of the process.</param>
    public static WebApplicationBuilder CreateBuilder(Action<KestrelServerOptions> listen, Log? log = null)
    {
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions { ContentRootPath = AppContext.BaseDirectory });
        builder.Services.AddRouting();
        builder.Logging.AddProvider(new WebLog(log ?? Log.ProcessWide)).SetMinimumLevel(LogLevel.Warning);
        builder.WebHost.UseKestrelCore().ConfigureKestrel(listen);
        return builder;
    }
}
