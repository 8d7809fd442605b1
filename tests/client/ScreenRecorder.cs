/*
 * Provides almost empty pages and popups that write what happens to them into the event list of
 * the recorder that made them. A test creates them with CreatePage and CreatePopup, presents them,
 * and reads the events as one text with TakeEvents. The templates are parsed once and shared by
 * all recorders, whereas each recorder has its own events.
 */
using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

/// <summary>Simple screens that record what happens to them.</summary>
public sealed class ScreenRecorder
{
    /// <summary>
    /// The elements StoryPageView and StoryPopupView bear the names of the classes below, so they
    /// must be renamed together. LivelyPopup inherits the content of Popup and adds an animator,
    /// whose state machine moves from Shown to Close when Open becomes 0.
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
        typeof(ScreenRecorder).Assembly);

    /// <summary>
    /// Holds the events in the order in which they happen. Tests may add their own entries to see
    /// where these fall.
    /// </summary>
    public List<string> Events { get; } = [];

    public Page CreatePage(string name) => new(name, this);

    public Popup CreatePopup(string name, string template = "Popup") => new(name, this, template);

    /// <summary>Returns what has happened since the last call.</summary>
    public string TakeEvents()
    {
        // The text is made before the list is cleared. It is empty if nothing has happened.
        var events = string.Join(", ", Events);
        Events.Clear();
        return events;
    }

    public sealed class Page(string name, ScreenRecorder recorder) : RootViewController<StoryPageView>(Library.Template("Page"))
    {
        public override void OnReturnToTop() => recorder.Events.Add($"{name} is back");

        public override void OnFocusChanged(bool focus) => recorder.Events.Add($"{name} focus {focus}");

        public override void OnPauseChanged(bool pause) => recorder.Events.Add($"{name} pause {pause}");

        protected override void OnPresent() => recorder.Events.Add($"{name} opens");

        protected override void OnDismiss() => recorder.Events.Add($"{name} goes");
    }

    public sealed class Popup : CloseableViewController<StoryPopupView>
    {
        private readonly string _name;
        private readonly ScreenRecorder _recorder;

        public Popup(string name, ScreenRecorder recorder, string template) : base(Library.Template(template))
        {
            (_name, _recorder) = (name, recorder);
            // A popup closed by itself reports "closes", "goes" and "has closed" in this order;
            // one removed with its root screen reports only "goes".
            CloseCallback += () => recorder.Events.Add($"{name} closes");
            AfterCloseCallback += () => recorder.Events.Add($"{name} has closed");
        }

        public override void OnReturnToTop() => _recorder.Events.Add($"{_name} is back");

        protected override void OnPresent() => _recorder.Events.Add($"{_name} opens");

        protected override void OnDismiss() => _recorder.Events.Add($"{_name} goes");
    }
}

public sealed class StoryPageView : View;

/// <summary>
/// Inherits the attributes mainUi and animator, which the templates set.
/// </summary>
public sealed class StoryPopupView : AnimatedView;
