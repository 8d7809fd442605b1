using Engine.Content;
using Engine.Interface;
using Taloran.Client.Game.Animators;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Account;

public sealed class ChangeNameView : AnimatedView
{
    [Authored]
    private TextInput _nameInputField = null!;

    [Authored]
    private Text _namingRulesArea = null!;

    private string _namingRules = "";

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
        // Shows the general rules again because the error only applied to the previous input.
        _nameInputField.Changed += _ => NamingRules = _namingRules;
    }

    /// <summary>Draws attention to the naming rules, or to the error shown in their place, and lets the player continue to type.</summary>
    public void ReinforceNamingRules()
    {
        Host.Interface.SetFocus(_nameInputField);
        _namingRulesArea.Object.Wobble(0.2f);
    }
}
