using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.UserReports;

internal sealed class UserReport(OrvalisPlatform platform) : IUserReport
{
    private static readonly Endpoint<(string Kind, JObject Report), Receipt> Create = Endpoint.Post<(string Kind, JObject Report), Receipt>(
        static request => $"/user-report/{request.Kind.Replace(' ', '-')}",
        static request => request.Report);

    private readonly ServiceClient _service = new(platform.NetworkClient, PlatformServiceHosts.UserReportHost)
    {
        IsSuccessStatus = static status => status == 200,
    };

    public Task<Result<UserReportResult>> SendPlayerReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedAccountId,
        string reportedAccountName,
        string email) =>
        Send("player", reasons, message, email, new { reported_account_id = reportedAccountId, reported_account_name = reportedAccountName });

    public Task<Result<UserReportResult>> SendClanReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedClanId,
        string clanName,
        string clanDescription,
        string clanTag,
        string email) =>
        Send("clan", reasons, message, email, new
        {
            reported_clan_id = reportedClanId,
            clan_name = clanName,
            clan_description = clanDescription,
            clan_tag = clanTag,
        });

    public Task<Result<UserReportResult>> SendChatMessageReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedAccountId,
        string chatMessageId,
        string chatMessage,
        long chatMessageTimestamp,
        string email) =>
        Send("chat message", reasons, message, email, new
        {
            reported_account_id = reportedAccountId,
            message_id = chatMessageId,
            chat_message = chatMessage,
            message_timestamp = $"{chatMessageTimestamp}",
        });

    private async Task<Result<UserReportResult>> Send(string kind, IReadOnlyList<ReportReason> reasons, string message, string email, object details)
    {
        platform.Logger.LogInfo($"[User Report] Sending {kind} report...");
        var report = JObject.FromObject(new
        {
            account_id = platform.Identification.Player.AccountId,
            reason = reasons.Select(static reason => reason.ToString()),
            tenant_id = platform.Identification.TenantId,
            message,
            email,
            country = platform.DeviceInfo.Region.CountryCode,
        });
        report.Merge(JObject.FromObject(details));
        var response = await _service.Call(Create, (kind, report));
        if (response.IsSuccessful)
            platform.Logger.LogInfo($"[User Report] {char.ToUpperInvariant(kind[0])}{kind[1..]} report sent successfully.");
        else
            platform.Logger.LogError(response.Exception, $"[User Report] Failed to send {kind} report.");
        return response.Select(static receipt => new UserReportResult(receipt?.ReportId ?? "")).SelectError(ServiceException.InPlainWords);
    }

    private sealed record Receipt([property: JsonProperty("report_id")] string? ReportId);
}
