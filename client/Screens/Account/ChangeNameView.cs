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

    private bool _reinforcing;

    public event Action<string>? OnChangeName;

    public void SetupInputField(string name)
    {
        _nameInputField.SetQuietly(name);
        Host.Interface.SetFocus(_nameInputField);
    }

    public void ChangeName() => OnChangeName?.Invoke(_nameInputField.Content);

    /// <summary>Draws attention to what names must be like.</summary>
    public void ReinforceNamingRules()
    {
        if (_reinforcing)
            return;
        _reinforcing = true;
        _namingRulesArea.Object.LocalScale = Vector3.One;
        _namingRulesArea.Object.PunchScale(Punch, PunchTime, swings: 5).Then(() => _reinforcing = false);
    }
}
