namespace Orvalis.Platform;

public enum ReportReason
{
    Spam,
    Cheating,
    Doxxing,
    InappropriateName,
    SelfHarm,
    SexualContent,
    ViolenceOrHarassment,
    HateSpeech,
    ChildSafety,
}

/// <param name="ReportId">The report's ID in the service.</param>
public sealed record UserReportResult(string ReportId);

/// <summary>Lets players report other players, clans and chat messages.</summary>
public interface IUserReport
{
    Task<Result<UserReportResult>> SendPlayerReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedAccountId,
        string reportedAccountName,
        string email);

    Task<Result<UserReportResult>> SendClanReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedClanId,
        string clanName,
        string clanDescription,
        string clanTag,
        string email);

    Task<Result<UserReportResult>> SendChatMessageReport(
        IReadOnlyList<ReportReason> reasons,
        string message,
        string reportedAccountId,
        string chatMessageId,
        string chatMessage,
        long chatMessageTimestamp,
        string email);
}
