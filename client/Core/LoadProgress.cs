using Engine;

namespace Taloran.Client.App;

/// <summary>Reports how much has been loaded, from 0 to 1.</summary>
public interface ILoadProgress
{
    float LoadProgress { get; }
}

public sealed class FixedLoadProgress(float progress) : ILoadProgress
{
    public float LoadProgress => progress;
}

/// <summary>Rises from 0 to 1 in the given time so that a loading screen stays visible long enough.</summary>
public class FakeLoadProgress(float seconds) : ILoadProgress
{
    private readonly EngineHost _host = EngineHost.Current!;
    private readonly double _baseTime = EngineHost.Current!.StepTime;

    public virtual float LoadProgress => Math.Clamp(ElapsedTime / seconds, 0, 1);

    private float ElapsedTime => (float)(_host.StepTime - _baseTime);
}

/// <summary>Rises over the estimated time, but only completes when the task is done.</summary>
public sealed class TaskLoadProgress(Func<bool> checker, float estimatedTime) : FakeLoadProgress(estimatedTime)
{
    private const float MaxUnfinishedProgress = 0.75f;

    public TaskLoadProgress(Task task, float estimatedTime) : this(() => task.IsCompletedSuccessfully || task.IsCanceled, estimatedTime)
    {
    }

    public override float LoadProgress => base.LoadProgress * (checker() ? 1 : MaxUnfinishedProgress);
}

/// <summary>1 if the task has succeeded or there is no task, otherwise 0.</summary>
public sealed class AsyncOperationProgress(Task? task) : ILoadProgress
{
    public float LoadProgress => task is null or { IsCompletedSuccessfully: true } ? 1 : 0;
}

/// <summary>The average of several parts. There must be at least one.</summary>
public sealed class LoadProgressAverage(params IEnumerable<ILoadProgress> parts) : ILoadProgress
{
    private readonly List<ILoadProgress> _loadings = [.. parts];

    public float LoadProgress => _loadings.Average(static part => part.LoadProgress);

    public void Add(ILoadProgress part) => _loadings.Add(part);
}
