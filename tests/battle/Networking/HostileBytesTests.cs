using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Battle.Tests.Networking;

/// <summary>Measures the memory of the whole process, so no other test may run at the same time.</summary>
[CollectionDefinition("Memory", DisableParallelization = true)]
[Collection("Memory")]
public sealed class HostileBytesTests
{
    [Fact]
    public void Random_data_from_a_client_neither_disrupts_the_battle_nor_leaks_memory()
    {
        var network = new MemoryNetwork();
        using var battle = new NetworkBattle(
            NetworkBattle.Load(),
            "three_roads",
            3,
            new ComputerPlayer(BotProfile.DifficultyLevel.Hard, 0),
            new ComputerPlayer(BotProfile.DifficultyLevel.Medium, 1),
            network.CreateTransport).Start();
        Run(battle, 50);
        battle.Players[0].Dispose();
        Run(battle, 2);
        var (attacker, listener, random) = (network.CreateTransport(), new TestTransportListener(), new Random(5));
        attacker.Listener = listener;
        var before = 0L;
        for (var frame = 0; frame < 10_000; frame++)
        {
            if (!listener.Connected)
                attacker.Connect("localhost", 7788);
            attacker.Update(0);
            attacker.Send(listener.Connection, NextAttack(random));
            if (frame % 50 == 0)
                battle.Tick();
            if (frame == 5_000)
                before = GC.GetTotalMemory(forceFullCollection: true);
        }
        Run(battle, 20);

        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 5_000_000);
        Assert.Empty(battle.Errors);
        Assert.Equal(GameplayStatus.Running, battle.Players[1].Gameplay.Status);
        Assert.InRange(battle.Players[1].ShownTick, battle.Room.Simulation.Clock.Tick - 5, battle.Room.Simulation.Clock.Tick);
    }

    /// <summary>Fuzzing: frames of all known types with random content, frames with wrong sizes, and random data.</summary>
    private static byte[] NextAttack(Random random)
    {
        var bytes = new byte[random.Next(1, 60)];
        random.NextBytes(bytes);
        if (random.Next(4) == 0 || bytes.Length < 4)
            return bytes;
        var size = random.Next(6) == 0 ? random.Next(60) : bytes.Length - 4;
        var type = random.Next(3) == 0 ? random.Next(40) : random.Next(200, 224);
        (bytes[0], bytes[1], bytes[2], bytes[3]) = ((byte)size, 0, (byte)type, 0);
        return bytes;
    }

    private static void Run(NetworkBattle battle, int ticks)
    {
        for (var tick = 0; tick < ticks; tick++)
            battle.Tick();
    }
}
