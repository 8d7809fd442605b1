using System.Numerics;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Figures;

/// <summary>
/// An animal that carries a rider. Its body is a barrel on four legs. The head, the saddle and the rest are attached to
/// the barrel.
/// </summary>
/// <param name="Leg">Approximate height of the belly above the ground.</param>
/// <param name="Length">About half the length of the barrel.</param>
/// <param name="Girth">Half the width of the barrel.</param>
public sealed record Mount(float Leg, float Length, float Girth, Material Coat, Material Hooves, Gait Gait)
{
    /// <summary>Adds the legs to a model.</summary>
    /// <param name="rear">Degrees by which the animal rears up on its hind legs.</param>
    /// <returns>The frame in the centre of the barrel.</returns>
    public Frame AddTo(Model model, Frame ground, Moment moment, float rear = 0)
    {
        var running = moment.Act == Act.Walk;
        var (sine, cosine) = MathF.SinCos(moment.Phase * MathF.Tau);
        var bounce = running ? new Vector3(0, .05f * MathF.Abs(sine), 0) : default;
        var raised = MathF.Sin(rear * MathF.PI / 180) * Length;
        var barrel = ground.At(new Vector3(0, Leg + Girth * .8f + raised * .5f, 0) + bounce, Turn.X(running ? 5 * cosine : -rear));
        foreach (var (side, end) in Corners.All)
        {
            var hip = ground.LocalPoint(barrel.Point(new(side * Girth * .55f, -Girth * .35f, end * Length * .62f)));
            var foot = new Vector3(side * Girth * .62f, .05f, end * Length * .66f);
            if (running)
                foot += Gait.Foot(moment.Phase + (end > 0 ? 0 : .4f) + (side > 0 ? .1f : 0));
            else if (end > 0)
                foot += new Vector3(0, raised * (side > 0 ? 2.2f : 1.5f), raised * .6f);
            model.Add(ground, Coat).Limb(hip, foot, Girth * .34f, Girth * .26f);
            model.Add(ground, Hooves).Drum(foot + new Vector3(0, -.005f, .01f), Girth * .34f, Girth * .28f, .05f, .02f);
        }

        return barrel;
    }
}
