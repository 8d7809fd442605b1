namespace Engine.Tests;

/// <summary>A test that needs the renderer of <see cref="StudioFixture"/>. Skipped if nothing can be drawn on this computer.</summary>
public sealed class PictureFactAttribute : FactAttribute
{
    public PictureFactAttribute()
    {
        if (!StudioFixture.CanDraw)
            Skip = "Nothing can be drawn here: libEGL.so.1 and libGL.so.1 are missing.";
    }
}
