using System.Buffers;
using System.IO.Pipelines;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Taloran.Backend.Visitors;

namespace Taloran.Backend.Web;

/// <summary>Response buffering: writes each answer as a whole, then sends it piece by piece as it is taken.</summary>
internal static class Answers
{
    private const int PieceLength = 16 * 1024;

    public static async Task Send(HttpContext context, RequestDelegate next)
    {
        var line = context.Features.GetRequiredFeature<Visitor.Line>();
        var output = context.Features.GetRequiredFeature<IHttpResponseBodyFeature>();
        var answer = new Pipe(new PipeOptions(pauseWriterThreshold: 0, useSynchronizationContext: false));
        try
        {
            context.Response.Body = answer.Writer.AsStream();
            await next(context);
            await context.Response.BodyWriter.FlushAsync();
            await answer.Writer.CompleteAsync();
            context.Features.Set(output);
            await Send(answer.Reader, output.Writer, line);
        }
        finally
        {
            context.Features.Set(output);
            await answer.Writer.CompleteAsync();
            await answer.Reader.CompleteAsync();
        }
    }

    private static async Task Send(PipeReader answer, PipeWriter output, Visitor.Line line)
    {
        var rest = (await answer.ReadAsync()).Buffer;
        line.Count((int)rest.Length);
        while (!rest.IsEmpty)
        {
            var piece = rest.Slice(0, Math.Min(rest.Length, PieceLength));
            var length = (int)piece.Length;
            foreach (var part in piece)
                output.Write(part.Span);
            answer.AdvanceTo(piece.End);
            await output.FlushAsync();
            line.Count(-length);
            rest = (await answer.ReadAsync()).Buffer;
        }
    }
}
