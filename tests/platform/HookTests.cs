using Orvalis.Platform.Metagame;
using Orvalis.Platform.Metagame.Authentication;
using Orvalis.Platform.Metagame.Hooks;
using Taloran.Shared.Protos;
using Player = Orvalis.Platform.Metagame.Player;

namespace Orvalis.Platform.Tests;

public sealed class HookTests
{
    public static TheoryData<IHookSerializer, IHookSerializer> Serializers => new()
    {
        { new HookJSONSerializer(), new HookProtobufSerializer() },
        { new HookProtobufSerializer(), new HookJSONSerializer() },
    };

    [Theory]
    [MemberData(nameof(Serializers))]
    public void Authentication_hooks_add_data_to_requests_and_read_responses(IHookSerializer serializer, IHookSerializer other)
    {
        var game = new Game();
        var builder = new AuthenticationHooksBuilder(serializer);
        var hooks = builder.Build();
        builder.AddRequestCreateHook(new NoArgsHook(game, nameof(Game.CreateArgs)));
        builder.AddResponseCreateHook(new Hook(game, nameof(Game.OnResponse)));
        var extra = serializer.Marshal([new SimpleResponse { Msg = "no" }, new CreateAccountResponse { Id = "extra" }]);

        var sent = hooks.RequestCreate.CallHooks(null);
        hooks.ResponseCreate.CallHooks(extra, new Player("anna-of-the-oaks", "token"), 5L);

        Assert.Equal("hello", ((CreateAccountArgs)serializer.Unmarshal(sent, typeof(CreateAccountArgs))!).AdditionalArgs.ToStringUtf8());
        Assert.Equal(["anna-of- 5 extra"], game.Received);
        var mismatch = Assert.Throws<WrongMessageSerializerException>(() => hooks.ResponseCreate.CallHooks(
            other.Marshal([new CreateAccountResponse { Id = "x" }]),
            new Player("anna-of-the-oaks", "token"),
            5L));
        Assert.Null(serializer.Unmarshal(serializer.Marshal([new SimpleResponse()]), typeof(CreateAccountResponse)));
        Assert.Contains($"as {other.Label} but expected  {serializer.Label}.", mismatch.Message);
    }

    [Fact]
    public void Older_names_of_authentication_hook_methods_still_work()
    {
        var game = new Game();
        var builder = new AuthenticationHooksBuilder(new HookJSONSerializer());
        builder.AddCreateHook(new Hook(game, nameof(Game.OnResponse)));
        builder.AddAuthenticateHook(new Hook(game, nameof(Game.OnResponse)));
        builder.AddAuthenticateArgHook(new SingleArgHook<IReadOnlyPlayer>(game, nameof(Game.OnPlayer)));
        var (hooks, player) = (builder.Build(), new Player("anna-of-the-oaks", "token"));
        var extra = new HookJSONSerializer().Marshal([new CreateAccountResponse { Id = "extra" }]);

        hooks.RequestAuthenticate.CallHooks(null, player);
        hooks.ResponseCreate.CallHooks(extra, player, 1L);
        hooks.ResponseAuthenticate.CallHooks(extra, player, 2L);

        Assert.Equal(["anna-of-", "anna-of- 1 extra", "anna-of- 2 extra"], game.Received);
    }

    [Fact]
    public void Hook_is_rejected_if_its_method_is_missing_or_has_the_wrong_signature()
    {
        Assert.Throws<ArgumentException>(() => new Hook(new Game(), "Missing"));
        Assert.Throws<ArgumentException>(() => new NoArgsHook(new Game(), nameof(Game.OnResponse)));
        Assert.Throws<ArgumentException>(() => new SingleArgHook<IReadOnlyPlayer>(new Game(), nameof(Game.OnResponse)));
        Assert.Throws<ArgumentException>(() => new SingleArgHook<IReadOnlyPlayer>(new Game(), nameof(Game.CreateArgs)));
    }

    private sealed class Game
    {
        public List<string> Received { get; } = [];

        public CreateAccountArgs CreateArgs() => new() { AdditionalArgs = Google.Protobuf.ByteString.CopyFromUtf8("hello") };

        public void OnPlayer(IReadOnlyPlayer player) => Received.Add(player.ShortId);

        public void OnResponse(IReadOnlyPlayer player, CreateAccountResponse extra, long time) => Received.Add($"{player.ShortId} {time} {extra.Id}");
    }
}
