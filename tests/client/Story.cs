/*
 * Gives tests pages and popups, built from templates held in the code, that append a short text to
 * their Story's Events when a callback reaches them. A test creates screens with CreatePage or
 * CreatePopup, presents or dismisses them, then calls Tell to compare what happened and in which
 * order. The parsed templates are static and shared, while each Story collects its own events.
 */
using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

/// <summary>Plain screens that write down what happens to them.</summary>
public sealed class Story
{
    /// <summary>
    /// The templates refer to StoryPageView and StoryPopupView by name, so renaming either class
    /// requires a change here. LivelyPopup extends Popup with an Animator, whose machine goes from
    /// Away to Shown when Open is set and on to Close when it is 0.
    /// </summary>
    private static readonly ContentLibrary Library = ContentLibrary.Parse(
        [
            """<Template name="Page" anchor="stretch"><Canvas /><StoryPageView /></Template>""",
            """
            <Template name="Popup" anchor="stretch">
              <Canvas />
              <StoryPopupView mainUi="#Main" />
              <CanvasGroup name="Main" anchor="stretch"><Image name="Board" /></CanvasGroup>
            </Template>
            """,
            """
            <Template name="LivelyPopup" extends="Popup">
              <StoryPopupView animator="#LivelyPopup" />
              <Animator machine="Popup" />
            </Template>
            """,
            """
            {
              "type": "StateMachine",
              "Popup": {
                "states": [{ "name": "Away" }, { "name": "Shown" }, { "name": "Close" }],
                "transitions": [
                  { "from": "Away", "to": "Shown", "when": [{ "parameter": "Open" }] },
                  { "from": "Shown", "to": "Close", "when": [{ "parameter": "Open", "is": 0 }] }
                ]
              }
            }
            """,
        ],
        typeof(View).Assembly,
        typeof(Story).Assembly);

    public List<string> Events { get; } = [];

    public Page CreatePage(string name) => new(name, this);

    /// <summary>
    /// The template has to be one that Library holds for this view: Popup, or LivelyPopup for a
    /// popup with an Animator.
    /// </summary>
    public Popup CreatePopup(string name, string template = "Popup") => new(name, this, template);

    /// <summary>What happened since this was asked for last.</summary>
    public string Tell()
    {
        // Joined before the list is cleared, so the next call returns only later events. If
        // nothing happened, the result is an empty string.
        var told = string.Join(", ", Events);
        Events.Clear();
        return told;
    }

    public sealed class Page(string name, Story story) : RootViewController<StoryPageView>(Library.Template("Page"))
    {
        public override void OnReturnToTop() => story.Events.Add($"{name} is back");

        public override void OnFocusChanged(bool focus) => story.Events.Add($"{name} focus {focus}");

        public override void OnPauseChanged(bool pause) => story.Events.Add($"{name} pause {pause}");

        protected override void OnPresent() => story.Events.Add($"{name} opens");

        protected override void OnDismiss() => story.Events.Add($"{name} goes");
    }

    public sealed class Popup : CloseableViewController<StoryPopupView>
    {
        private readonly string _name;
        private readonly Story _story;

        public Popup(string name, Story story, string template) : base(Library.Template(template))
        {
            (_name, _story) = (name, story);
            // Closing has two entries of its own, such as "A closes" and "A has closed", so a test
            // can see which events fall between them.
            CloseCallback += () => story.Events.Add($"{name} closes");
            AfterCloseCallback += () => story.Events.Add($"{name} has closed");
        }

        public override void OnReturnToTop() => _story.Events.Add($"{_name} is back");

        protected override void OnPresent() => _story.Events.Add($"{_name} opens");

        protected override void OnDismiss() => _story.Events.Add($"{_name} goes");
    }
}

public sealed class StoryPageView : View;

public sealed class StoryPopupView : AnimatedView;
