using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

public sealed class ChangeNameView : AnimatedView
{
    private const float PunchTime = 0.4f;

    private static readonly Vector3 Punch = new(0.2f);

    [Authored]
    private TextInput _nameInputField = null!;

    [Authored]
    private Text _namingRulesArea = null!;

    private string _namingRules = "";
    private bool _reinforcing;

    public event Action<string>? OnChangeName;

    public string NamingRules { set => _namingRulesArea.Content = value; }

    public void SetupInputField(string name)
    {
        _nameInputField.SetQuietly(name);
        Host.Interface.SetFocus(_nameInputField);
    }

    public void ChangeName() => OnChangeName?.Invoke(_nameInputField.Content);

    protected override void OnCreated()
    {
        base.OnCreated();
        _namingRules = _namingRulesArea.Content;
        // What was wrong with the last name need not be wrong with the next.
        _nameInputField.Changed += _ => NamingRules = _namingRules;
    }

    /// <summary>Draws attention to what names must be like, and lets the player go on typing.</summary>
    public void ReinforceNamingRules()
    {
        Host.Interface.SetFocus(_nameInputField);
        if (_reinforcing)
            return;
        _reinforcing = true;
        _namingRulesArea.Object.LocalScale = Vector3.One;
        _namingRulesArea.Object.PunchScale(Punch, PunchTime, swings: 5).Then(() => _reinforcing = false);
    }
}
