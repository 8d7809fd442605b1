using System.Text;

namespace Taloran.Client.App;

/// <summary>Writes numbers as screens show them.</summary>
public static class StringUtils
{
    /// <summary>The number with a blank before every group of three digits: 1 234 567.</summary>
    public static string GetSpacedString(int number)
    {
        var text = new StringBuilder($"{number}");
        for (var place = text.Length - 3; place > 0; place -= 3)
            text.Insert(place, ' ');
        return text.ToString();
    }
}
