namespace Engine.Tests;

/// <summary>A test that looks at the pixels of its pictures; it is left out where nothing can be drawn.</summary>
public sealed class PictureFactAttribute : FactAttribute
{
    public PictureFactAttribute()
    {
        if (!StudioFixture.CanDraw)
            Skip = "Nothing can be drawn here: libEGL.so.1 and libGL.so.1 are missing.";
    }
}
