namespace Orvalis.Platform.Account;

public enum AccountAssociationErrorType
{
    LoginWithProviderFailed,
    InternalError,
    ProviderAlreadyAssociatedWithAnotherAccount,
}

public enum AccountDisassociationErrorType
{
    InternalError,
}

public enum AccountRecoveryErrorType
{
    NoAccountFound,
    LoginWithProviderFailed,
    InternalError,
}

public sealed record AccountAssociationError(AccountAssociationErrorType ErrorType, string Message, string? AlreadyAssociatedAccountId = null);

public sealed record AccountDisassociationError(AccountDisassociationErrorType ErrorType, string Message);

public sealed record AccountRecoveryError(AccountRecoveryErrorType ErrorType, string Message);

public sealed record ProviderAssociationLoadError(string Message);

/// <summary>Maps errors to the codes that metrics use.</summary>
public static class AccountErrorTypes
{
    public static int ToStatusCode(this AccountAssociationErrorType type) => type switch
    {
        AccountAssociationErrorType.InternalError => 1101,
        AccountAssociationErrorType.LoginWithProviderFailed => 1102,
        AccountAssociationErrorType.ProviderAlreadyAssociatedWithAnotherAccount => 1103,
        _ => -1,
    };

    public static int ToStatusCode(this AccountRecoveryErrorType type) => type switch
    {
        AccountRecoveryErrorType.InternalError => 1001,
        AccountRecoveryErrorType.LoginWithProviderFailed => 1002,
        AccountRecoveryErrorType.NoAccountFound => 1003,
        _ => -1,
    };
}
