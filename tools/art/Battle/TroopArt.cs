using Taloran.Art.Atlases;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Draws the troops: all directions and clips, for both sides.</summary>
public static class TroopArt
{
    private const int Unit = 80;

    /// <summary>Every frame of a troop in every direction, to look at.</summary>
    public static void Preview(params string[] names)
    {
        const int Cell = 130;
        foreach (var troop in Troop.All.Where(t => names.Length == 0 || names.Contains(t.Name)))
        {
            Moment[] moments = [.. troop.Clips.SelectMany(c => c.Moments)];
            var sprites = new Sprite[moments.Length, Troop.Directions.Count];
            var shadows = new Sprite[moments.Length, Troop.Directions.Count];
            Parallel.For(0, sprites.Length, Parallelism.Options, i =>
            {
                var (row, column) = (i / Troop.Directions.Count, i % Troop.Directions.Count);
                var model = troop.Build(moments[row], Troop.Directions[column]);
                sprites[row, column] = new Drawing(model, Pen.Troop(Unit)).Paint(troop.Name, row % 2 == 0 ? Side.Home : Side.Visitor);
                shadows[row, column] = Shadow.Cast(troop.Name, model, Unit / 2f);
            });

            var sheet = new Sheet(Cell * moments.Length, Cell * Troop.Directions.Count);
            for (var column = 0; column < Troop.Directions.Count; column++)
                for (var row = 0; row < moments.Length; row++)
                {
                    sheet.Put(shadows[row, column], Cell * (row + .5f), Cell * (column + .8f), 2);
                    sheet.Put(sprites[row, column], Cell * (row + .5f), Cell * (column + .8f));
                }

            sheet.Save(troop.Name);
        }
    }
}
