namespace Engine.Graphics;

/// <summary>Shaping and bidirectional text: puts the letters of a text in the order and form in which they are written, where that is not the one in which they are stored.</summary>
internal static class TextShaper
{
    // For the letters from U+0621 and U+0641 on how many forms each has; the forms follow each other from U+FE80 and U+FED1.
    private const string FirstForms = "12222424244444222244444444";
    private const string LastForms = "4444444224";

    /// <summary>Whether a text with such a character may need another order or form.</summary>
    public static bool Concerns(int character) => character is >= 0x590 and < 0xE00;

    public static void Arrange(List<TextLayout.Letter> letters, Func<int, bool> isKnown)
    {
        Join(letters, isKnown);
        MoveSignsBefore(letters);
        Turn(letters);
    }

    /// <summary>Arabic shaping: letters change with their neighbours: alone, last, first, or between two others.</summary>
    private static void Join(List<TextLayout.Letter> letters, Func<int, bool> isKnown)
    {
        var joined = false;
        for (var i = 0; i < letters.Count; i++)
        {
            var character = letters[i].Character;
            if (IsMark(character))
                continue;
            var (first, count) = Forms(character);
            var next = i + 1;
            while (next < letters.Count && IsMark(letters[next].Character))
                next++;
            var joinsNext = count == 4 && next < letters.Count && Forms(letters[next].Character).Count > 1;
            if (character == 0x644 && next < letters.Count && LamAlef(letters[next].Character) is > 0 and var pair && isKnown(pair))
            {
                letters[i] = letters[i] with { Character = pair + (joined ? 1 : 0) };
                letters.RemoveAt(next);
                joined = false;
                continue;
            }
            var form = first + (joined && count > 1 ? 1 : 0) + (joinsNext ? 2 : 0);
            if (count > 0 && isKnown(form))
                letters[i] = letters[i] with { Character = form };
            joined = joinsNext;
        }
    }

    private static (int First, int Count) Forms(int character) => character switch
    {
        >= 0x621 and <= 0x63A => Find(FirstForms, character - 0x621, 0xFE80),
        >= 0x641 and <= 0x64A => Find(LastForms, character - 0x641, 0xFED1),
        0x67E => (0xFB56, 4),
        0x686 => (0xFB7A, 4),
        0x698 => (0xFB8A, 2),
        0x6A9 => (0xFB8E, 4),
        0x6AF => (0xFB92, 4),
        0x6CC => (0xFBFC, 4),
        _ => default,
    };

    private static (int First, int Count) Find(string counts, int index, int form)
    {
        for (var i = 0; i < index; i++)
            form += counts[i] - '0';
        return (form, counts[index] - '0');
    }

    private static int LamAlef(int alef) => alef switch
    {
        0x622 => 0xFEF5,
        0x623 => 0xFEF7,
        0x625 => 0xFEF9,
        0x627 => 0xFEFB,
        _ => 0,
    };

    private static bool IsMark(int character) => character is >= 0x64B and <= 0x65F or 0x670;

    /// <summary>Indic reordering: some vowel signs are stored behind the consonants before which they are written.</summary>
    private static void MoveSignsBefore(List<TextLayout.Letter> letters)
    {
        for (var i = 1; i < letters.Count; i++)
        {
            if (letters[i].Character is not (0x93F or 0x9BF or 0x9C7 or 0x9C8 or 0xA3F or 0xABF or 0xB47 or 0xBC6 or 0xBC7 or 0xBC8 or 0xD46 or 0xD47 or 0xD48))
                continue;
            // Consonants that a sign joins stay together; the sign has the same place in every alphabet of the family.
            var place = i - 1;
            while (place >= 2 && (letters[place - 1].Character & 0x7F) == 0x4D)
                place -= 2;
            var sign = letters[i];
            letters.RemoveAt(i);
            letters.Insert(place, sign);
        }
    }

    /// <summary>Bidirectional text: turns what is written from right to left; numbers in it keep their direction.</summary>
    private static void Turn(List<TextLayout.Letter> letters)
    {
        for (var i = 0; i < letters.Count; i++)
        {
            if (!RunsLeft(letters[i].Character))
                continue;
            var end = i;
            for (var j = i; j < letters.Count && letters[j].Character != '\n' && !RunsRight(letters[j].Character); j++)
                end = RunsLeft(letters[j].Character) ? j : end;
            letters.Reverse(i, end - i + 1);
            for (var j = i; j <= end; j++)
            {
                var first = j;
                while (j <= end && char.IsDigit((char)letters[j].Character))
                    j++;
                letters.Reverse(first, j - first);
                if (j <= end && Mirrored(letters[j].Character) is var mirrored && mirrored != letters[j].Character)
                    letters[j] = letters[j] with { Character = mirrored };
            }
            i = end;
        }
    }

    private static bool RunsLeft(int character) => character is >= 0x590 and < 0x900 and not (>= 0x660 and <= 0x669) or >= 0xFB1D and <= 0xFDFF or >= 0xFE70 and <= 0xFEFE;

    private static bool RunsRight(int character) => !RunsLeft(character) && character < 0x10000 && char.IsLetter((char)character);

    private static int Mirrored(int character) => character switch
    {
        '(' => ')',
        ')' => '(',
        '[' => ']',
        ']' => '[',
        _ => character,
    };
}
