namespace Taloran.Server.Tests;

public sealed class DefinesTests
{
    [Fact]
    public void Default_host_is_used_for_services_without_their_own_address()
    {
        var defines = new Defines(static name => name == "DEFAULT_HOST" ? "inside" : null);

        Assert.Equal(("http://inside:9003", "http://inside:2379", "nats://inside:4222"), (defines.MatchmakerUrl, defines.EtcdUrl, defines.NatsUrl));
        Assert.Equal(("localhost", "localhost", "default", 7788), (defines.RoomHost, defines.StatsdHost, defines.Stack, defines.RoomPort));
    }

    [Theory]
    [InlineData("ROOM_PORT", " 7800 ", true)]
    [InlineData("ROOM_PORT", "7800a", false)]
    [InlineData("ROOM_PORT", "", false)]
    [InlineData("CORVANE", "TRUE", true)]
    [InlineData("CORVANE", "1", false)]
    [InlineData("STACK", "", true)]
    public void Error_for_an_invalid_setting_names_the_environment_variable(string variable, string value, bool isValid)
    {
        var error = Record.Exception(() => new Defines(name => name == variable ? value : null));

        Assert.Equal(isValid, error == null);
        Assert.True(isValid || error!.Message.Contains(variable));
    }
}
