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

/// <summary>Lets players report what others do. Each report answers the id that it is kept under.</summary>
public interface IUserReport
{
    Task<Result<string>> SendPlayerReport(IReadOnlyList<ReportReason> reasons, string message, string reportedAccountId, string reportedAccountName, string email);

    Task<Result<string>> SendClanReport(IReadOnlyList<ReportReason> reasons, string message, string reportedClanId, string clanName, string clanDescription, string clanTag, string email);

    Task<Result<string>> SendChatMessageReport(IReadOnlyList<ReportReason> reasons, string message, string reportedAccountId, string chatMessageId, string chatMessage, long chatMessageTimestamp, string email);
}
