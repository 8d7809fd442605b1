using Engine.Loop;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Friends;

internal sealed class FriendsService : IFriendsService
{
    private const string InviteTokenActionId = "friendsinvitetoken";

    private readonly OrvalisPlatform _platform;
    private readonly IDeepLinkService _links;
    private readonly FriendsOptions _options;
    private readonly ServiceClient _service;

    public FriendsService(OrvalisPlatform platform, IDeepLinkService links, FriendsOptions options)
    {
        _platform = platform;
        _links = links;
        _options = options;
        _service = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.FriendsHost)
        {
            Ready = platform.Account.SignedIn,
            IsSuccessStatus = static status => status == 200,
        };
        if (links.GetSessionParameter<InviteToken>(InviteTokenActionId) is { } token)
            Claim(token);
        links.Subscribe<InviteToken>(InviteTokenActionId, Claim);
    }

    public async Task<Result<string>> GenerateInviteLink(bool copyToClipboard)
    {
        var token = await Send(FriendsEndpoints.CreateToken, null);
        if (!token.IsSuccessful)
            return Result<string>.Error(token.Exception);
        if (token.Value is not { Token.Length: > 0 })
            return Result<string>.Error(new InvalidOperationException("failed to generate invite link: the service has sent no token"));
        var link = await _links.GenerateLink(InviteTokenActionId, token.Value);
        if (link.Value?.ShortLink is not { Length: > 0 } address)
            return Result<string>.Error(new InvalidOperationException($"failed to generate invite link: {link.Exception?.Message}"));
        if (copyToClipboard)
            _platform.Host.Shell.Clipboard = address;
        Report("LinkGenerated");
        return Result<string>.Success(address);
    }

    public async Task<Result<Paginated<Relationships>>> ListAllRelationships(string? nextCursor = null)
    {
        var page = await Send(FriendsEndpoints.List, nextCursor);
        return page.Select(static found => new Paginated<Relationships>(
            new Relationships(
                ReplaceNulls(found?.Friends, new Friend()),
                ReplaceNulls(found?.OutgoingInvites, new Invite()),
                ReplaceNulls(found?.IncomingInvites, new Invite())),
            found?.NextCursor));
    }

    public async Task<Result> CreateRelationshipInvite(string destinationAccountId) =>
        (await Send(FriendsEndpoints.Create, new Destination(destinationAccountId))).WithoutValue();

    public Task<Result<FriendshipStarted>> AcceptRelationshipInvite(string destinationAccountId) =>
        Befriend(FriendsEndpoints.Accept, new Destination(destinationAccountId));

    public async Task<Result> CancelRelationshipInvite(string destinationAccountId) =>
        (await Send(FriendsEndpoints.Cancel, new Destination(destinationAccountId))).WithoutValue();

    public async Task<Result> RejectRelationshipInvite(string destinationAccountId) =>
        (await Send(FriendsEndpoints.Reject, new Destination(destinationAccountId))).WithoutValue();

    private static IReadOnlyList<T> ReplaceNulls<T>(IReadOnlyList<T?>? entries, T missing) where T : class =>
        [.. (entries ?? []).Select(entry => entry ?? missing)];

    private async Task<Result<TResponse>> Send<TRequest, TResponse>(Endpoint<TRequest, TResponse> endpoint, TRequest request) =>
        (await _service.Call(endpoint, request)).SelectError(ServiceException.InPlainWords);

    private async Task<Result<FriendshipStarted>> Befriend<TRequest>(Endpoint<TRequest, FriendshipResponse> endpoint, TRequest request) =>
        (await Send(endpoint, request)).Select(static response => new FriendshipStarted(response?.IsFirstTime == true));

    private void Claim(InviteToken token)
    {
        async Task ClaimToken()
        {
            var friendship = await Befriend(FriendsEndpoints.ClaimToken, token);
            Report(friendship.IsSuccessful ? "LinkClaimed" : "LinkClaimFailed");
            _options.OnInviteClaimed.Raise(friendship);
        }

        ClaimToken().Detach();
    }

    private void Report(string name) => _platform.Analytics.Report($"friends:{name}");
}
