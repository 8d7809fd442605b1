/*
 * Tests ContentLibrary, which turns JSON data and XML templates into typed assets and scene
 * objects. Each test passes texts to Library, then reads assets with Get, instantiates templates
 * in an EngineHost or expects a ContentException. The types at the end serve as the schema: their
 * property types, attributes and default values decide which keys a text may or must have.
 * Messages name a text by its position among the arguments, counted from 1, so the order of the
 * arguments matters wherever a message is checked.
 */
using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Tests.Content;

public sealed class ContentTests
{
    /// <summary>
    /// "archer" refers to "knight" before that is defined, and both refer to a template in another
    /// text, so references must not depend on order. "knight" has only the keys that a troop cannot
    /// do without.
    /// </summary>
    private const string Troops = """
        {
          "type": "TestTroop",
          "archer": {
            "prefab": "Archer", "strength": 12, "rank": "High", "upgrade": "knight", "cost": { "kind": "Gold", "amount": 5 },
            "slots": [[0.5, -1], [2, 3]], "stats": { "speed": 1.5, "likes": ["High", "Low"] }
          },
          "knight": { "prefab": "Archer", "stats": {} }
        }
        """;

    /// <summary>
    /// Archer stands before its base, Troop. It overrides the speed and adds a layer, but takes the
    /// scale, the troop, the eye and the Watcher of "Sight" from the base. A value such as "#Sight"
    /// refers to an object within the same instance.
    /// </summary>
    private const string Templates = """
        <Templates>
          <Template name="Archer" extends="Troop" layer="Soldiers">
            <Walker speed="2.5" />
            <Object name="Sight" />
          </Template>
          <Template name="Troop" scale="2 2 2">
            <Walker speed="1" troop="archer" eye="#Sight" />
            <Object name="Sight" position="0 1 0" active="false">
              <Watcher range="4" color="#ff0000"><steps at="1" /><steps at="2" seen="#Sight" /></Watcher>
            </Object>
          </Template>
        </Templates>
        """;

    /// <summary>
    /// The assembly is where names such as "TestTroop" or Walker are looked up, so the types nested
    /// below can be used in the texts.
    /// </summary>
    private static ContentLibrary Library(params string[] texts) => ContentLibrary.Parse(texts, typeof(ContentTests).Assembly);

    [Fact]
    public void Content_is_loaded_into_typed_objects_with_resolved_references()
    {
        var library = Library(Troops, Templates);

        var archer = library.Get<TestTroop>("archer");

        // References lead to the very objects that the library returns, not to copies.
        Assert.Same(library.Template("Archer"), archer.Prefab);
        Assert.Same(library.Get<TestTroop>("knight"), archer.Upgrade);
        Assert.Equal(new Price(Kind.Gold, 5), archer.Cost);
        Assert.Equal([new Vector2(0.5f, -1), new Vector2(2, 3)], archer.Slots);
        // The text gives no health, so the 3 from the property's initializer remains.
        Assert.Equal((12, Rank.High, 1.5f, 3), (archer.Strength, archer.Rank, archer.Stats.Speed, archer.Stats.Health));
        Assert.Equal([Rank.High, Rank.Low], archer.Stats.Likes);
        Assert.Equal(["archer", "knight"], library.All<TestTroop>().Select(t => t.Name));
    }

    [Fact]
    public void Content_dates_are_converted_but_text_that_looks_like_a_date_is_not()
    {
        var day = Library("""
            {
              "type": "TestDay",
              "first": {
                "title": "2024-05-01T10:00:00Z", "begin": "2024-05-01T10:00:00+02:00", "until": "2024-05-02", "length": "1.02:03:04",
                "prizes": { "High": { "kind": "Gold", "amount": 5 }, "Low": { "kind": "Wood", "amount": 1 } }, "notes": { "a": "b" }
              }
            }
            """).Get<TestDay>("first");

        // The title looks like a date but belongs to a string property, so it must stay as
        // written. The length reads as 1 day, 2 hours, 3 minutes and 4 seconds.
        Assert.Equal(("2024-05-01T10:00:00Z", new TimeSpan(1, 2, 3, 4), "b"), (day.Title, day.Length, day.Notes["a"]));
        // The offset is taken into account: 10:00 at +02:00 is 8:00 in UTC.
        Assert.Equal(new DateTimeOffset(2024, 5, 1, 8, 0, 0, TimeSpan.Zero), day.Begin);
        // DateTime's equality ignores the kind, so it is compared separately. A date without a
        // zone becomes midnight in UTC.
        Assert.Equal((new DateTime(2024, 5, 2), DateTimeKind.Utc), (day.Until, day.Until.Kind));
        Assert.Equal(new Price(Kind.Gold, 5), day.Prizes[Rank.High]);
    }

    [Fact]
    public void Float_values_at_the_limits_of_their_range_are_valid()
    {
        // As a float, 0.01 is slightly lower than as a double, and 0.99 is slightly higher.
        var library = Library(Templates, Troops, """{ "type": "TestTroop", "low": { "prefab": "Troop", "stats": {}, "share": 0.01 }, "high": { "prefab": "Troop", "stats": {}, "share": 0.99 } }""");

        Assert.Equal((0.01f, 0.99f), (library.Get<TestTroop>("low").Share, library.Get<TestTroop>("high").Share));
    }

    [Fact]
    public void AssetsByPrefix_finds_assets_by_the_rest_of_their_names()
    {
        var library = Library(Templates, """
            {
              "type": "TestTroop",
              "archer": { "prefab": "Troop", "stats": {}, "kin": "archer" },
              "archer_red": { "prefab": "Troop", "stats": {} }
            }
            """);

        // "kin" holds "archer", which collects the assets whose names begin with "archer_" and
        // files each under the rest: "archer_red" is found as "red".
        var variants = library.Get<TestTroop>("archer").Kin!;

        Assert.Same(library.Get<TestTroop>("archer_red"), variants["red"]);
        Assert.Null(variants.Find("blue"));
    }

    [Fact]
    public void Template_inherits_values_and_each_instance_has_its_own_parts()
    {
        var library = Library(Troops, Templates);
        using var host = new EngineHost();

        var first = host.Instantiate(library.Template("Archer"));
        // The second instance goes to another scene and is there to show, further down, that
        // instances do not share components.
        var second = host.Instantiate(library.Template("Archer"), host.GetScene("Other"));

        var walker = first.Get<Walker>()!;
        // The log text is written in OnCreated, so it proves that authored values are set before
        // that hook runs.
        Assert.Equal((2.5f, "archer", "created with archer"), (walker.Speed, walker.Troop.Name, walker.Log));
        Assert.Equal(("Soldiers", new Vector3(2), "Other"), (first.Layer, first.LocalScale, second.Scene.Name));
        // Single also shows that the "Sight" of Archer was merged with the one of Troop by name
        // instead of becoming a second child.
        var sight = first.Children.Single();
        Assert.False(sight.Active);
        // The same form of reference gives what the property's type asks for: here the Watcher on
        // the object, in the steps below the object itself. It works although the object is
        // inactive.
        Assert.Same(sight.Get<Watcher>(), walker.Eye);
        Assert.NotSame(second.Get<Walker>()!.Eye, walker.Eye);
        Assert.Equal((4, Color.Parse("#ff0000")), (walker.Eye.Range, walker.Eye.Color));
        Assert.Equal([(1, null), (2, sight)], walker.Eye.Steps.Select(s => (s.At, s.Seen)));
        // Has accepts an interface that a component implements, but looks only at the template's
        // root: the Watcher sits on a child and is not found.
        Assert.True(library.Template("Archer").Has<IEyed>());
        Assert.False(library.Template("Archer").Has<Watcher>());
    }

    [Fact]
    public void Event_bindings_in_templates_call_methods_and_set_properties()
    {
        var library = Library(Troops, """
            <Template name="Panel">
              <Walker troop="archer" speed="1" eye="#Eye" />
              <Watcher name="Eye" range="1" noticed="OnNoticed; Add(3); #Eye.Range" lost="Reset; #Eye.ActiveSelf(false)" />
            </Template>
            """, Templates);
        using var host = new EngineHost();
        var walker = host.Instantiate(library.Template("Panel")).Get<Walker>()!;

        walker.Eye.Notice(7);
        // OnNoticed receives the event's 7 and Add the written 3, which makes 10. The property
        // Range is simply set to the event's 7.
        Assert.Equal((10, 7), (walker.Sum, walker.Eye.Range));
        walker.Eye.Lose();
        // "lost" has no argument to pass on, so Reset is called without one, and ActiveSelf gets
        // the value written in the binding.
        Assert.Equal((0, false), (walker.Sum, walker.Eye.Object.Active));
    }

    [Fact]
    public void Template_is_generated_for_each_asset_that_does_not_already_have_one()
    {
        // "{Name}" turns war_drummer into WarDrummer, while "{name}" keeps the name as it is.
        // ScoutEye is also written by hand, so none is generated for it and its range is 9, not 2.
        // Alternatives separated by "|" are tried from left to right.
        var library = Library(Templates, Troops, """{ "type": "TestTroop", "war_drummer": { "prefab": "Troop", "stats": {} }, "scout": { "prefab": "Troop", "stats": {} } }""", """
            <Templates>
              <Template name="{Name}Eye" each="TestTroop"><Watcher range="2" /></Template>
              <Template name="{Name}Guard" each="TestTroop" extends="Troop"><Walker troop="{name}_red|{name}" /></Template>
              <Template name="ScoutEye"><Watcher range="9" /></Template>
            </Templates>
            """);
        using var host = new EngineHost();

        var (generated, written) = (host.Instantiate(library.Template("WarDrummerEye")), host.Instantiate(library.Template("ScoutEye")));
        Assert.Equal((2, 9), (generated.Get<Watcher>()!.Range, written.Get<Watcher>()!.Range));
        Assert.Equal("war_drummer", host.Instantiate(library.Template("WarDrummerGuard")).Get<Walker>()!.Troop.Name);
        // The template stands in the fourth text, on its third line. Falling back to a later
        // alternative gives a warning and no error.
        Assert.Contains("text 4:3: 'WarDrummerGuard', key 'Walker.troop': there is no TestTroop 'war_drummer_red'; 'war_drummer' stands in for it.", library.Warnings);
    }

    [Fact]
    public void Error_in_an_inherited_value_names_the_file_of_the_base_template()
    {
        var error = Assert.Throws<ContentException>(() => Library(
            """<Template name="A" extends="B"><Object name="Eye" /></Template>""",
            """<Template name="B" abstract="true"><Object name="Eye"><Watcher range="far" /></Object></Template>"""));

        // The object is named as part of A, which inherits it, but the location is that of B in
        // the second text, where "far" has to be corrected.
        Assert.Equal("text 2:1: 'A/Eye', key 'Watcher.range': 'far' is not a number.", error.Message);
    }

    /// <summary>
    /// Each row is a text with one mistake and a part of the expected message. The rows cover
    /// references, missing and unknown keys, ranges, duplicates, broken syntax and mistakes in
    /// templates and bindings. A new row must have its mistake on the first line, because the test
    /// expects that location. In the row with "[0,5, 1]" the decimal comma splits one number in
    /// two, hence 3 numbers instead of 2.
    /// </summary>
    [Theory]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Nobody", "stats": {} } }""", "'a', key 'prefab': there is no Template 'Nobody'")]
    [InlineData("""{ "type": "TestTroop", "a": { "stats": {} } }""", "'a', key 'prefab': is missing")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop" } }""", "'a', key 'stats': is missing")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": { "speed": "fast" } } }""", "'a', key 'stats.speed': 'fast' is not a number")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": { "likes": ["Hi"] } } }""", "key 'stats.likes[0]': 'Hi' is not a valid Rank; use one of Low, High")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": { "likes": [], "speed": 1 }, "rank": "Low, High" } }""", "key 'rank': 'Low, High' is not a valid Rank; use one of Low, High")]
    [InlineData("""{ "type": "TestDay", "a": { "title": "A", "begin": "soon" } }""", "key 'begin': 'soon' is not a date like 2030-12-31T18:00:00Z")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "strength": 101 } }""", "key 'strength': 101 is not between 0 and 100")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "strength": 1.5 } }""", "key 'strength': '1.5' is not a whole number")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "cost": { "kind": "Gold" } } }""", "key 'cost.amount': is missing")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "cost": { "kind": "Gold", "amount": -1 } } }""", "key 'cost.amount': -1 is not between 0 and 1000")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "upgrade": "a" } }""", "'a', key 'upgrade': leads to itself")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "kin": "arch" } }""", "'a', key 'kin': there is no TestTroop whose name begins with 'arch_'")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "colour": 1 } }""", "key 'colour': TestTroop has no such key; it has ")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "strenght": 1 } }""", "key 'strenght': TestTroop has no such key; did you mean 'strength'?")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "strength": 1, "Strength": 2 } }""", "key 'Strength': appears twice")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "strength": 1, "strength": 2 } }""", "'strength' appears twice")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": null } }""", "key 'stats': must have a value")]
    [InlineData("""{ "type": "TestDay", "a": { "title": "" } }""", "'a', key 'title': must have a value")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": { "likes": [null] } } }""", "key 'stats.likes[0]': must have a value")]
    [InlineData("""{ "type": "TestTroop", "a b": { "prefab": "Troop", "stats": {} } }""", "'a b': a name can only contain letters, digits and '_'")]
    [InlineData("""{ "type": "TestTroop", "a": { "prefab": "Troop", "stats": {}, "slots": [[0,5, 1]] } }""", "'a', key 'slots[0]': has 3 numbers instead of 2; write decimals with a point, not a comma.")]
    [InlineData("""{ "type": "TestTroop", "a": { "strength": 1,2 } }""", "a number needs a point instead of a comma: 1.2.")]
    [InlineData("""{ "type": "TestTroop", "a": { "strength": 1.2; "stats": {} } }""", "there should be a comma instead of this: ;.")]
    [InlineData("""{ "type": "TestTroop" "a": {} }""", "a comma is missing before this: \"a\".")]
    [InlineData("""{ "type": "TestDay", "a": { "title": "The "good" one" } }""", "quotation marks inside text must be written as \\\"")]
    [InlineData("""{ "type": "TestTroop", , "a": {} }""", "there should be a key instead of this: ,.")]
    [InlineData("""{ "type" "TestTroop" }""", "a colon is missing before this: \".")]
    [InlineData("""{ "type": “TestTroop” }""", "quotation marks must be straight")]
    [InlineData("""{ "type: TestTroop }""", "a quotation mark is missing")]
    [InlineData("""{ "type": TestTroop }""", "text needs quotation marks")]
    [InlineData("""{ "type": "TestTroop" """, "a bracket is not closed")]
    [InlineData("""{ "type": "TestTroop", "a": { "stats": { "likes": ["High", "speed": 1 } } }""", "a ] is missing before this: \"speed\".")]
    [InlineData("""[{ "type": "TestTroop", "a": {} ]""", "a } is missing before this: ].")]
    [InlineData("""{ "type": "TestTroop" } }""", "the last bracket was closed before this: }.")]
    [InlineData(" ", "is empty")]
    [InlineData("""{ "type": "TestTroop", "archer": { "prefab": "Troop", "stats": {} } }""", "'archer': the name is taken by text 2:")]
    [InlineData("""{ "type": "Unheard" }""", "key 'type': there is no type of data called Unheard")]
    [InlineData("""<Template name="A" extends="B" />""", "'A', key 'extends': there is no template 'B'")]
    [InlineData("""<Template name="A" extends="Trop" />""", "there is no template 'Trop'; did you mean 'Troop'?")]
    [InlineData("""<Template name="A"><Wacher /></Template>""", "there is no component or template called Wacher; did you mean 'Watcher'?")]
    [InlineData("""<Template name="A"><Watcher name="B" rnage="1" /></Template>""", "no component of the object has such a key; did you mean 'range'?")]
    [InlineData("""<Template name="A & B" />""", "'&' must be written '&amp;'")]
    [InlineData("<Template name=\"A\" extends=\"B>\n<Object name=\"C\" /></Template>", "a quotation mark is missing")]
    [InlineData("""<Template name="{Name}" each="Troops" />""", "'{Name}', key 'each': there is no type of data called Troops")]
    [InlineData("""<Template name="A" extends="A" />""", "'A': extends itself")]
    [InlineData("""<Template name="A"><Flyer /></Template>""", "'A': there is no component or template called Flyer")]
    [InlineData("""<Template name="A"><Watcher /></Template>""", "'A', key 'Watcher.range': is missing")]
    [InlineData("""<Template name="A"><Watcher range="1" rang="2" /></Template>""", "'A', key 'Watcher.rang': Watcher has no such key")]
    [InlineData("""<Template name="A"><Object name="B" speed="1" /></Template>""", "'A/B', key 'speed': no component of the object has such a key")]
    [InlineData("""<Template name="A" extends="Troop"><Walker eye="#Ear" /></Template>""", "'A', key 'Walker.eye': there is no object 'Ear' with a Watcher")]
    [InlineData("""<Template name="A"><Watcher range="1" lost="Fly" /></Template>""", "key 'Watcher.lost': no part of the template has a matching public method or property 'Fly'")]
    [InlineData("""<Template name="Bell"><Watcher range="1" lost="#Bel.ActiveSelf(false)" /></Template>""", "there is no object 'Bel' in the template; did you mean 'Bell'?")]
    [InlineData("""<Template name="Bell"><Watcher range="1" lost="#Bell.ActivSelf(false)" /></Template>""", "property '#Bell.ActivSelf(false)'; did you mean 'ActiveSelf'?")]
    public void Error_for_invalid_content_describes_the_problem_and_its_location(string text, string message)
    {
        // The two valid texts come first, so that rows can use "Troop" as a prefab or base and the
        // mistake is the only reason to fail. They also make the tested text number 3, and Troops
        // the "text 2" that has already taken the name 'archer'.
        var error = Assert.Throws<ContentException>(() => Library(Templates, Troops, text));

        Assert.StartsWith("text 3:1: ", error.Message);
        Assert.Contains(message, error.Message);
    }

    /// <summary>
    /// Messages list these names in this order, and they also serve as keys of Prizes. A value has
    /// to be exactly one name: "Low, High" is refused, although Enum.Parse would accept such a
    /// list.
    /// </summary>
    public enum Rank
    {
        Low,
        High,
    }

    public enum Kind
    {
        Wood,
        Gold,
    }

    /// <summary>
    /// The keys "kind" and "amount" come from the constructor's parameters. Neither has a default,
    /// so a cost without an amount is an error, and the range is checked on the parameter.
    /// </summary>
    public readonly record struct Price(Kind Kind, [AuthoredRange(0, 1000)] int Amount);

    public sealed record Stats
    {
        public float Speed { get; init; }

        public int Health { get; init; } = 3;

        /// <summary>
        /// An error in an element is reported with its index, as in 'stats.likes[0]', and null is
        /// not accepted as an element.
        /// </summary>
        public List<Rank> Likes { get; init; } = [];
    }

    public sealed class TestTroop : DataAsset
    {
        /// <summary>
        /// Being required, it must appear in the text, and it must name a template that exists.
        /// </summary>
        public required Template Prefab { get; init; }

        [AuthoredRange(0, 100)]
        public int Strength { get; init; }

        /// <summary>
        /// Both limits are valid values. The range applies only to values in the text: a troop
        /// without "share" keeps 0, which lies outside, and still loads.
        /// </summary>
        [AuthoredRange(0.01, 0.99)]
        public float Share { get; init; }

        /// <summary>
        /// Nullable, so a troop may leave it out, and null then means that no rank was given.
        /// </summary>
        public Rank? Rank { get; init; }

        public TestTroop? Upgrade { get; init; }

        public Price Cost { get; init; }

        /// <summary>
        /// May be left out, but once it is written, a prefix without any match is an error.
        /// </summary>
        public AssetsByPrefix<TestTroop>? Kin { get; init; }

        public Vector2[] Slots { get; init; } = [];

        /// <summary>
        /// Leaving this out is an error although it is not marked as required, whereas Slots, with
        /// its default, and the nullable Upgrade can be omitted.
        /// </summary>
        public Stats Stats { get; init; } = null!;

        /// <summary>
        /// Adds a check that the types cannot express; the library puts the key and the problem
        /// into its message. Upgrade must already be resolved when this runs, or the comparison
        /// could not find the asset itself.
        /// </summary>
        public override IEnumerable<(string Key, string Problem)> FindMistakes() => Upgrade == this ? [("upgrade", "leads to itself.")] : [];
    }

    public sealed class TestDay : DataAsset
    {
        /// <summary>
        /// Required, and an empty text counts as having no value.
        /// </summary>
        public required string Title { get; init; }

        public DateTimeOffset Begin { get; init; }

        public DateTime Until { get; init; }

        public TimeSpan Length { get; init; }

        /// <summary>
        /// The JSON keys are converted to Rank, just like ordinary values.
        /// </summary>
        public Dictionary<Rank, Price> Prizes { get; init; } = [];

        public IReadOnlyDictionary<string, string> Notes { get; init; } = new Dictionary<string, string>();
    }

    /// <summary>
    /// Has no members; it lets a test ask a template for a component by interface.
    /// </summary>
    private interface IEyed;

    private sealed class Walker : Component, IEyed
    {
        /// <summary>
        /// Filled from the key "troop", without the underscore, although the field is private and
        /// readonly.
        /// </summary>
        [Authored]
        private readonly TestTroop _troop = null!;

        [Authored]
        public float Speed { get; private set; }

        /// <summary>
        /// Needs a reference to an object that has a Watcher; any other name is reported as an
        /// error.
        /// </summary>
        [Authored]
        public Watcher Eye { get; private set; } = null!;

        public TestTroop Troop => _troop;

        public int Sum { get; private set; }

        public string Log { get; private set; } = "";

        /// <summary>
        /// Does the same as Add, but is bound without an argument, so the count comes from the
        /// event.
        /// </summary>
        public void OnNoticed(int count) => Sum += count;

        public void Add(int count) => Sum += count;

        public void Reset() => Sum = 0;

        protected override void OnCreated() => Log = "created with " + _troop;
    }

    private sealed class Watcher : Component
    {
        /// <summary>
        /// Without "lost" in the template this stays null, and Lose does nothing.
        /// </summary>
        [Authored(Optional = true)]
        private Action? _lost;

        public event Action<int>? Noticed;

        /// <summary>
        /// Marked as authored and not optional, so a Watcher without "range" is an error.
        /// </summary>
        [Authored]
        public int Range { get; set; }

        /// <summary>
        /// Has no attribute: templates can still set it, as they can Steps, but may leave it out.
        /// </summary>
        public Color Color { get; set; }

        /// <summary>
        /// Filled from repeated child elements named "steps", one entry for each, in the order of
        /// the text.
        /// </summary>
        public Step[] Steps { get; set; } = [];

        public void Notice(int count) => Noticed?.Invoke(count);

        public void Lose() => _lost?.Invoke();
    }

    public sealed class Step
    {
        public int At { get; init; }

        /// <summary>
        /// Stays null if the element has no "seen".
        /// </summary>
        public SceneObject? Seen { get; init; }
    }
}
