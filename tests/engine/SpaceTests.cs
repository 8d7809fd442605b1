/*
 * Tests trigger volumes, physics queries and navigation agents by running a real host in steps of
 * 0.1 s. The constructor prepares a scene and a clock object whose component ticks that scene in
 * every fixed step. A test places objects through AddObject or its shortcuts, moves time on with
 * Tick, then checks positions or recorded events. Tick also asserts that the latest log entry
 * carried no error, so a test that advances the host directly loses that check.
 */
using System.Numerics;
using Engine.Loop;
using Engine.Navigation;
using Engine.Physics;
using Engine.Scenes;

namespace Engine.Tests;

public sealed class SpaceTests : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings { StepLength = 0.1f });
    private readonly Scene _scene;
    private Exception? _error;

    public SpaceTests()
    {
        _host.Log.Received += entry => _error = entry.Error;
        _scene = _host.GetScene("Field");
        _scene.DefersStarts = true;
        // The field spans x from -5 to 5 and z from 0 to 34.5. The crowd test checks its agents
        // against the same limits, so change both together.
        _scene.Navigation.SetField(new Vector2(-5, 0), new Vector2(5, 34.5f));
        _host.Create("Clock").Add<TickEveryStep>().Target = _scene;
    }

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Trigger_volume_reports_each_collider_once_on_entry_and_once_on_exit()
    {
        // Collider and volume touch below a distance of 1.5. Resting starts inside at 0.5; walker
        // is outside at 3, inside at 1.2 and outside again at 4. Ticking twice after a change
        // would expose an event that is reported again.
        var resting = AddCollider("resting", 0.5f, 0);
        var walker = AddCollider("walker", 3, 0);
        var recorder = AddObject("volume", 0, 0, new EventRecorder(), new Volume { Radius = 1 });
        Tick(2);
        walker.Object.Position = new Vector3(1.2f, 0, 0);
        Tick(2);
        walker.Object.Position = new Vector3(4, 0, 0);
        Tick(1);
        // Deactivation must count as leaving, although the collider does not move.
        resting.Object.ActiveSelf = false;
        Tick(2);

        Assert.Equal("+resting +walker -walker -resting", recorder.Get<EventRecorder>()!.Events);
    }

    [Fact]
    public void Destroyed_colliders_leave_a_trigger_volume_but_the_others_stay_inside()
    {
        var bodies = Enumerable.Range(0, 200).Select(i => AddCollider($"{i}", i % 2 == 0 ? 0 : 9, 0)).ToList();
        var recorder = AddObject("volume", 0, 0, new EventRecorder(), new Volume { Radius = 1 }).Get<EventRecorder>()!;
        Tick(1);
        Assert.Equal(100, recorder.Inside.Count);

        // The 100 even bodies are inside. Destroying the multiples of 3 removes 34 of them, the
        // multiples of 6, and 66 remain.
        for (var i = 0; i < 200; i += 3)
            bodies[i].Object.Destroy();
        Tick(2);

        Assert.Equal(Enumerable.Range(0, 200).Where(i => i % 2 == 0 && i % 3 != 0).Select(i => $"{i}").Order(), recorder.Inside.Order());
    }

    [Fact]
    public void Swept_trigger_volume_reports_the_colliders_on_its_path_in_order()
    {
        // Far is added before near, so the order of creation cannot give the expected result. The
        // bolt jumps 6 units in one step and touches nothing at either end; only its path comes
        // within 0.7 of near and far, while aside stays 2 units away.
        AddCollider("far", 0, 4);
        AddCollider("near", 0, 2);
        AddCollider("aside", 2, 3);
        var recorder = AddObject("bolt", 0, 0, new EventRecorder(), new Volume { Radius = 0.2f, Swept = true });
        Tick(1);
        recorder.Position = new Vector3(0, 0, 6);
        Tick(1);

        Assert.Equal("+near +far", recorder.Get<EventRecorder>()!.Events);
    }

    [Fact]
    public void Physics_queries_find_only_colliders_on_the_requested_layer()
    {
        AddCollider("a", 1, 0);
        AddCollider("b", 0, 3);
        AddCollider("other", 0, 0).Object.Layer = "Other";
        var found = new List<Collider>();
        var hits = new List<RayHit>();

        // The surface of a is 0.5 away and within reach, that of b is 2.5 away. The third collider
        // overlaps the sphere but is on another layer.
        _scene.Physics.OverlapSphere(Vector3.Zero, 0.6f, "Body", found);
        Assert.Equal(["a"], found.Select(c => c.Object.Name));

        // The box is rotated by 90 degrees, so its long side points along z.
        _scene.Physics.OverlapBox(Vector3.Zero, new Vector3(2.6f, 1, 0.1f), Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI / 2), "Body", found);
        // The box takes half extents: 2.6 reaches the surface of b at 2.5, whereas a full length
        // of 2.6 would end at 1.3. The result also shows that a query replaces the earlier
        // contents of the list.
        Assert.Equal(["b"], found.Select(c => c.Object.Name));

        _scene.Physics.RaycastAll(new Vector3(0, 0, -2), Vector3.UnitZ, 10, "", hits);
        Assert.Equal(["other", "b"], hits.Select(h => h.Collider.Object.Name));
        // The surface of b is 4.5 from the start of the ray, just out of range.
        Assert.False(_scene.Physics.Raycast(new Vector3(0, 0, -2), Vector3.UnitZ, 4.4f, "Body"));
    }

    [Fact]
    public void Stopped_agent_walks_to_its_next_destination_unless_it_is_paused()
    {
        var agent = AddAgent(0, 1);
        agent.SetDestination(new Vector3(0, 0, 3));
        Tick(5);
        // Five ticks are 0.5 s, so an agent walks 1 unit per second. The last argument is a number
        // of decimals.
        Assert.Equal(1.5f, agent.Object.Position.Z, 3);
        agent.Stop();
        Tick(2);
        Assert.Equal(1.5f, agent.Object.Position.Z, 3);
        agent.Paused = true;
        // The destination set during the pause has to be kept, because it is not set again
        // afterwards.
        agent.SetDestination(new Vector3(0, 0, 3));
        Tick(2);
        Assert.Equal(1.5f, agent.Object.Position.Z, 3);
        agent.Paused = false;
        Tick(20);
        Assert.Equal(3, agent.Object.Position.Z, 3);
        Assert.False(agent.HasPath);
        Assert.Equal(Vector3.Zero, agent.Velocity);
    }

    [Fact]
    public void Agents_sent_to_the_same_point_keep_apart_and_stay_on_the_field()
    {
        // The agents start only 0.1 apart in x, so they overlap, and their destination lies one
        // unit outside the field.
        var agents = Enumerable.Range(0, 30).Select(i => AddAgent(-2 + i % 5 * 0.1f, 2 + i * 0.05f)).ToList();
        for (var tick = 0; tick < 100; tick++)
        {
            foreach (var agent in agents)
                agent.SetDestination(new Vector3(-6, 0, 4));
            Tick(1);
        }

        foreach (var agent in agents)
        {
            Assert.InRange(agent.Object.Position.X, -5, 5);
            Assert.InRange(agent.Object.Position.Z, 0, 34.5f);
            // Centres need to be more than one radius (0.22) apart, not two, so circles may still
            // overlap a little in the crowd.
            Assert.All(agents, other => Assert.True(other == agent || Vector3.Distance(other.Object.Position, agent.Object.Position) > agent.Radius));
        }
    }

    [Fact]
    public void Row_of_standing_agents_lets_others_through_and_closes_again()
    {
        // Neighbours leave a gap of 0.6 - 0.44 = 0.16, too narrow for an agent 0.44 wide, so the
        // row has to give way. Walking 4 units takes 4 of the 6 seconds, and the rest lets the row
        // close.
        var row = Enumerable.Range(0, 15).Select(i => (Agent: AddAgent(-4.2f + i * 0.6f, 4), Slot: new Vector3(-4.2f + i * 0.6f, 0, 4))).ToList();
        var passing = AddAgent(0.3f, 2);
        for (var tick = 0; tick < 60; tick++)
        {
            passing.SetDestination(new Vector3(0.3f, 0, 6));
            row.ForEach(one => one.Agent.SetDestination(one.Slot));
            Tick(1);
        }

        Assert.Equal(6, passing.Object.Position.Z, 0.1f);
        Assert.All(row, one => Assert.InRange(Vector3.Distance(one.Slot, one.Agent.Object.Position), 0, 0.1f));
    }

    [Fact]
    public void Agents_that_swap_places_get_past_each_other()
    {
        var (one, other) = (AddAgent(0, 4), AddAgent(0, 6));
        for (var tick = 0; tick < 40; tick++)
        {
            one.SetDestination(new Vector3(0, 0, 6));
            other.SetDestination(new Vector3(0, 0, 4));
            Tick(1);
        }

        Assert.Equal(6, one.Object.Position.Z, 0.1f);
        Assert.Equal(4, other.Object.Position.Z, 0.1f);
    }

    [Fact]
    public void Agents_walk_around_obstacles()
    {
        AddObject("pond", 0, 10, new Obstacle { Radius = 2 });
        var agent = AddAgent(0, 5);
        // Keeps the smallest distance over the whole walk, since the final position would not
        // reveal a path through the pond. The upper limit of 3 rules out a needlessly wide detour.
        var nearest = float.MaxValue;
        for (var tick = 0; tick < 130; tick++)
        {
            agent.SetDestination(new Vector3(0, 0, 15));
            Tick(1);
            nearest = Math.Min(nearest, Vector3.Distance(agent.Object.Position, new Vector3(0, 0, 10)));
        }

        Assert.Equal(15, agent.Object.Position.Z, 2);
        Assert.InRange(nearest, 2, 3);
    }

    private Collider AddCollider(string name, float x, float z) => AddObject(name, x, z, new Collider { Radius = 0.5f }).Get<Collider>()!;

    private NavigationAgent AddAgent(float x, float z) => AddObject("agent", x, z, new NavigationAgent { Radius = 0.22f }).Get<NavigationAgent>()!;

    private SceneObject AddObject(string name, float x, float z, params Component[] components) => _host.Build(name, root =>
    {
        root.Layer = "Body";
        root.LocalPosition = new Vector3(x, 0, z);
        foreach (var component in components)
            root.Add(component);
    }, _scene);

    private void Tick(int count)
    {
        // A frame of 0.1 s equals StepLength, so one pass of the loop stands for one fixed step.
        for (var i = 0; i < count; i++)
            _host.Advance(0.1);
        Assert.Null(_error);
    }

    [StepPhase(StepPhase.Clock)]
    private sealed class TickEveryStep : Component
    {
        public Scene Target { get; set; } = null!;

        protected override void OnFixedStep() => Target.Tick(0.1f);
    }

    private sealed class EventRecorder : Component, IVolumeListener
    {
        private readonly List<string> _events = [];

        public string Events => string.Join(' ', _events);

        /// <summary>
        /// Names of the colliders now inside. The listener methods assert that an entry is new and
        /// that a leaving collider had entered, so names must be unique within a test.
        /// </summary>
        public HashSet<string> Inside { get; } = [];

        public void OnEntered(Collider other)
        {
            _events.Add("+" + other.Object.Name);
            Assert.True(Inside.Add(other.Object.Name));
        }

        public void OnLeft(Collider other)
        {
            _events.Add("-" + other.Object.Name);
            Assert.True(Inside.Remove(other.Object.Name));
        }
    }
}
