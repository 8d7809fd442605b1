/*
 * Turns content files into named assets and templates in phases, so that a value can refer to
 * something defined later or in another file. Read registers names first and queues the work that
 * needs them in _patterns, _reads and _validations. It then expands patterns for assets, fills in
 * values, builds templates and finally validates. Through INameResolver, the value and template
 * readers look up names in the dictionaries filled here. ReadRecord handles a file with one record
 * apart from these phases and registers nothing.
 */
using System.Reflection;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Reads all data and templates: first their names, then their values, which can refer to any of these names.</summary>
internal sealed class ContentReader(IEnumerable<Assembly> assemblies) : INameResolver
{
    private readonly ContentTypes _types = new(assemblies);
    /// <summary>
    /// The kind is the result of GetBaseAssetType, not the asset's own class, so two sibling
    /// classes cannot share a name.
    /// </summary>
    private readonly Dictionary<(Type Kind, string Name), DataAsset> _assets = [];
    /// <summary>
    /// Assets in the order of registration: those from files first, then the generated ones.
    /// </summary>
    private readonly List<DataAsset> _orderedAssets = [];
    /// <summary>
    /// Filled while files are registered and run once all names are known.
    /// </summary>
    private readonly List<Action> _reads = [];
    private readonly List<Action> _validations = [];
    private readonly Dictionary<string, Template> _templates = [];
    /// <summary>
    /// Files with templates that are repeated for the assets of a type. A file appears once for
    /// each type it names.
    /// </summary>
    private readonly List<(ContentFile File, string Type)> _patterns = [];

    public List<string> Warnings { get; } = [];

    /// <summary>A template to build before all others, and a callback that receives it.</summary>
    public (string Name, Action<Template> OnRead)? PriorityTemplate { get; init; }

    public IReadOnlyList<DataAsset> Assets => _orderedAssets;

    public IReadOnlyDictionary<string, Template> Templates => _templates;

    /// <param name="files">Files with data and templates.</param>
    /// <param name="generated">Data created from other files. It is only enumerated after all <paramref name="files"/> have been parsed.</param>
    public void Read(IEnumerable<ContentFile> files, IEnumerable<DataAsset> generated)
    {
        var templates = new TemplateReader(this, _types);
        foreach (var file in files)
        {
            // Text that starts with '<' counts as templates whatever the file's extension is.
            if (file.Name.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) || file.Text.AsSpan().TrimStart().StartsWith("<"))
                RegisterTemplates(file, templates);
            else
                RegisterData(file);
        }
        // Assets from files have only their names at this point, because _reads has not run yet.
        // Nothing is queued in _reads or _validations for generated assets.
        foreach (var asset in generated)
        {
            if (!_assets.TryAdd((GetBaseAssetType(asset.GetType()), asset.Name), asset))
                throw new ContentException($"There is more than one {asset.GetType().Name} '{asset.Name}'.");
            _orderedAssets.Add(asset);
        }
        // This must follow the generated assets, which can have patterns too, and precede the
        // reads, whose values can refer to the expanded templates.
        foreach (var (file, type) in _patterns)
            ExpandPatterns(file, type, templates);
        foreach (var read in _reads)
            read();
        if (PriorityTemplate is { } priority && _templates.TryGetValue(priority.Name, out var first))
        {
            // The loop below passes this template to Build again.
            templates.Build(first);
            priority.OnRead(first);
        }
        // Building must not register new templates, because adding to a dictionary breaks its
        // enumeration.
        foreach (var template in _templates.Values)
            templates.Build(template);
        // Validation comes last, so FindMistakes can look at other assets whose values have been
        // read.
        foreach (var validate in _validations)
            validate();
    }

    /// <summary>Reads a file with a single record.</summary>
    public AuthoredFile<T> ReadRecord<T>(ContentFile file, bool isCaseSensitive = false)
    {
        var source = Parse(file) as JObject ?? throw CreateError(file, 1, "must contain keys and values.");
        var reader = new ValueReader(this, file.Name, "", source: source, isCaseSensitive: isCaseSensitive);
        return new AuthoredFile<T>((T)reader.Read(source, typeof(T), "")!, reader);
    }

    public bool IsReferencedByName(Type type) => type == typeof(Template) || type.IsAssignableTo(typeof(DataAsset));

    public object? Find(string name, Type type)
    {
        if (type == typeof(Template))
            return _templates.GetValueOrDefault(name);
        // The name may belong to a sibling class with the same base type. It then counts as not
        // found, although it is taken.
        return _assets.TryGetValue((GetBaseAssetType(type), name), out var found) && type.IsInstanceOfType(found) ? found : null;
    }

    public IEnumerable<string> List(Type type) => type == typeof(Template)
        ? _templates.Keys
        : _assets.Values.Where(type.IsInstanceOfType).Select(static asset => asset.Name);

    public IEnumerable<DataAsset> FindByPrefix(string prefix, Type type)
    {
        var kind = GetBaseAssetType(type);
        // The added '_' makes the prefix match whole words: "siege" finds "siege_tower", but not
        // "siegeworks".
        prefix += "_";
        return _assets
            .Where(asset => asset.Key.Kind == kind && asset.Key.Name.StartsWith(prefix, StringComparison.Ordinal))
            .Select(static asset => asset.Value);
    }

    /// <summary>
    /// Returns the ancestor of a type that derives directly from <see cref="DataAsset"/>, which can be the type itself. All assets with
    /// the same ancestor must have different names.
    /// </summary>
    private static Type GetBaseAssetType(Type type)
    {
        while (type.BaseType != typeof(DataAsset) && type.BaseType != null)
            type = type.BaseType;
        return type;
    }

    private static JToken Parse(ContentFile file)
    {
        try
        {
            // Strings that look like dates must stay strings.
            using var reader = new JsonTextReader(new StringReader(file.Text)) { DateParseHandling = DateParseHandling.None };
            // A repeated key would otherwise silently replace the earlier value. With this setting
            // it raises a JsonReaderException, which is explained below like a syntax error.
            var content = JToken.Load(reader, new JsonLoadSettings { DuplicatePropertyNameHandling = DuplicatePropertyNameHandling.Error });
            // Reads on to the end of the file: text after the last bracket is an error, but JToken.Load stops before it.
            while (reader.Read())
            {
            }
            return content;
        }
        catch (JsonReaderException error)
        {
            var (line, problem) = JsonErrorExplainer.Explain(error, file.Text);
            throw CreateError(file, line, problem, error);
        }
    }

    private static ContentException CreateError(ContentFile file, int line, string problem, Exception? cause = null) =>
        new($"{file.Name}:{line}: {problem}", cause);

    private void RegisterData(ContentFile file)
    {
        var content = Parse(file);
        // A file can contain data of several types, as a list with one object for each type.
        foreach (var group in content is JArray several ? several.AsEnumerable() : [content])
            RegisterData(file, group as JObject ?? throw CreateError(file, GetLine(group), "must contain keys and values."));
    }

    private static int GetLine(JToken token) => ((IJsonLineInfo)token).LineNumber;

    private void RegisterData(ContentFile file, JObject entries)
    {
        // The key must hold a string; a number or null is reported as missing too.
        if (entries["type"] is not JValue { Value: string typeName })
            throw CreateError(file, GetLine(entries), "key 'type' is missing.");
        var type = _types.Find(typeName, typeof(DataAsset), problem => CreateError(file, GetLine(entries["type"]!), problem))
            ?? throw CreateError(
                file,
                GetLine(entries["type"]!),
                $"key 'type': there is no type of data called {typeName}{Spelling.Suggest(typeName, _types.List(typeof(DataAsset)))}");
        var authored = AuthoredType.Of(type);
        foreach (var (name, value) in entries)
        {
            // This key names the class of the whole group, so no asset can be called "type".
            if (name == "type")
                continue;
            // Created before the checks, so that their errors can state the asset's location.
            var reader = new ValueReader(this, file.Name, name, source: value);
            if (value is not JObject fields)
                throw reader.CreateError("", "must contain keys and values.");
            // ExpandPatterns pastes names into XML text, where characters such as '<' or '&' would
            // change the markup.
            if (!name.All(static character => char.IsLetterOrDigit(character) || character == '_'))
                throw reader.CreateError("", "a name can only contain letters, digits and '_'.");
            // Compiled creation bypasses the 'required' check on Name, which exists only at
            // compile time, so the name must be set right afterwards.
            var asset = (DataAsset)authored.Create();
            AuthoredType.Name.Set(asset, name);
            asset.Reader = reader;
            if (!_assets.TryAdd((GetBaseAssetType(type), name), asset))
                throw reader.CreateError("", $"the name is taken by {_assets[(GetBaseAssetType(type), name)].Location}.");
            _orderedAssets.Add(asset);
            // The values are not read yet, because they may refer to assets that are registered
            // later.
            _reads.Add(() => reader.Fill(asset, authored, fields));
            _validations.Add(() =>
            {
                // The first mistake ends the whole read with an exception.
                foreach (var (key, problem) in asset.FindMistakes())
                    throw reader.CreateError(key, problem);
            });
        }
    }

    private void RegisterTemplates(ContentFile file, TemplateReader reader)
    {
        foreach (var element in ParseTemplates(file))
        {
            var name = (string?)element.Attribute("name");
            if (element.Name != "Template" || name == null)
                throw CreateError(file, GetLine(element), $"<{element.Name}> should be a <Template> with a name.");
            if ((string?)element.Attribute("each") is { } type)
            {
                if (_types.Find(type, typeof(DataAsset), problem => CreateError(file, GetLine(element), problem)) == null)
                {
                    throw CreateError(
                        file,
                        GetLine(element),
                        $"'{name}', key 'each': there is no type of data called {type}{Spelling.Suggest(type, _types.List(typeof(DataAsset)))}");
                }
                // ExpandPatterns handles all templates of this type in the file at once, so a
                // second entry would add them twice. Files are compared by name and text.
                if (!_patterns.Contains((file, type)))
                    _patterns.Add((file, type));
            }
            else if (_templates.TryAdd(name, new Template(name)))
            {
                reader.Add(name, file.Name, element);
            }
            else
            {
                throw CreateError(file, GetLine(element), $"'{name}': the name is taken by {reader.GetLocation(name)}.");
            }
        }
    }

    /// <summary>Creates the templates that a file defines for each asset of a type.</summary>
    private void ExpandPatterns(ContentFile file, string typeName, TemplateReader reader)
    {
        // Only assets of exactly this class match, not those of derived classes.
        foreach (var asset in _orderedAssets.Where(asset => asset.GetType().Name == typeName).ToArray())
        {
            // Placeholders are replaced in the whole text, which is then parsed again for each
            // asset. For "siege_tower", "{Name}Panel" becomes "SiegeTowerPanel" and "{name}_icon"
            // becomes "siege_tower_icon".
            var expanded = file with { Text = file.Text.Replace("{name}", asset.Name).Replace("{Name}", asset.PascalCaseName) };
            // The file can also contain plain templates and patterns for other types, which are
            // registered separately.
            foreach (var element in ParseTemplates(expanded).Where(element => (string?)element.Attribute("each") == typeName))
            {
                var name = (string)element.Attribute("name")!;
                // If the name already exists, its template is kept, and the element is still
                // passed on to the reader under that name.
                _templates.TryAdd(name, new Template(name));
                reader.AddPattern(name, file.Name, element, asset);
            }
        }
    }

    private static IEnumerable<XElement> ParseTemplates(ContentFile file)
    {
        try
        {
            // Without SetLineInfo, GetLine would return 0 for the elements.
            var root = XElement.Parse(file.Text, LoadOptions.SetLineInfo);
            return root.Name == "Templates" ? root.Elements() : [root];
        }
        catch (XmlException error)
        {
            // The message ends with its own line and position, which are cut off because
            // CreateError puts the line in front. The checks below rely on the English wording.
            var problem = error.Message.Split(" Line ")[0];
            // If the closing quotation mark is missing, the value continues until the next element.
            if (problem.Contains("invalid attribute character"))
                throw CreateError(file, FindQuoteBefore(error, file.Text), "a quotation mark is missing.", error);
            // A lone '&', as in "a & b", fails as an invalid EntityName. In "a&b c", the parser
            // misses the ';' after the entity's name.
            var advice = problem.Contains("EntityName") || problem.Contains("';'") ? "'&' must be written '&amp;'." : problem;
            // The line number is 0 if the exception has no position.
            throw CreateError(file, Math.Max(error.LineNumber, 1), advice, error);
        }
    }

    private static int FindQuoteBefore(XmlException error, string text)
    {
        var lines = text.Split('\n');
        var line = error.LineNumber;
        if (!lines[line - 1].AsSpan(0, error.LinePosition - 1).Contains('"'))
            line = Array.FindLastIndex(lines, line - 2, static before => before.Contains('"')) + 1;
        return line;
    }

    private static int GetLine(XElement element) => ((IXmlLineInfo)element).LineNumber;
}
