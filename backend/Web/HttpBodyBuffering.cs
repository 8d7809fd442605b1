using System.Buffers;
using System.IO.Pipelines;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Taloran.Backend.Limits;

namespace Taloran.Backend.Web;

/// <summary>Buffers HTTP responses and counts the memory that requests and responses take up.</summary>
internal static class HttpBodyBuffering
{
    private const int ChunkSize = 16 * 1024;

    // Larger requests, such as cloud saves, can take much time and memory to read.
    private const int MaxCheapBytes = 16 * 1024;

    /// <summary>Handles a request, then sends the response in chunks, as fast as the client reads it.</summary>
    public static async Task Serve(HttpContext context, RequestDelegate next)
    {
        var connection = context.Features.GetRequiredFeature<ClientConnection>();
        var output = context.Features.GetRequiredFeature<IHttpResponseBodyFeature>();
        var response = new Pipe(new PipeOptions(pauseWriterThreshold: 0, useSynchronizationContext: false));
        var requestBytes = GetRequestBytes(context);
        connection.IsIdle = false;
        try
        {
            connection.AddBufferedBytes(requestBytes);
            if (requestBytes > MaxCheapBytes)
                await connection.Address.ThrottleExpensiveRequest(requestBytes / 1024, context.RequestAborted);
            context.Response.Body = response.Writer.AsStream();
            await next(context);
            await context.Response.BodyWriter.FlushAsync();
        }
        finally
        {
            connection.AddBufferedBytes(-requestBytes);
            context.Features.Set(output);
            await response.Writer.CompleteAsync();
        }
        await Send(response.Reader, output.Writer, connection);
        await response.Reader.CompleteAsync();
        connection.IsIdle = true;
    }

    // Counts the maximum size if a request does not specify its length.
    private static int GetRequestBytes(HttpContext context)
    {
        var limit = context.Features.Get<IHttpRequestBodyDetectionFeature>()?.CanHaveBody == true
            ? context.Features.Get<IHttpMaxRequestBodySizeFeature>()?.MaxRequestBodySize
            : 0;
        return (int)Math.Min(context.Request.ContentLength ?? limit ?? 0, CloudDocuments.MaxSize);
    }

    private static async Task Send(PipeReader response, PipeWriter output, ClientConnection connection)
    {
        var remaining = (await response.ReadAsync()).Buffer;
        connection.AddBufferedBytes((int)remaining.Length);
        while (!remaining.IsEmpty)
        {
            var chunk = remaining.Slice(0, Math.Min(remaining.Length, ChunkSize));
            var length = (int)chunk.Length;
            foreach (var part in chunk)
                output.Write(part.Span);
            response.AdvanceTo(chunk.End);
            await output.FlushAsync();
            connection.AddBufferedBytes(-length);
            remaining = (await response.ReadAsync()).Buffer;
        }
    }
}
