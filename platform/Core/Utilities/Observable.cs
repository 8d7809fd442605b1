using Engine.Loop;

namespace Orvalis.Platform.Utilities;

/// <summary>The subject of the observer pattern.</summary>
public interface IObservable<T>
{
    /// <summary>Adds an observer. If you add it twice, it is notified twice.</summary>
    void Attach(IObserver<T> observer);

    void Detach(IObserver<T> observer);

    void DetachAll();

    void Notify();
}

public interface IObserver<T>
{
    /// <summary>Called after a change. Must not attach or detach observers.</summary>
    void Update(IObservable<T> observable);
}

public abstract class Observable<T> : IObservable<T>
{
    protected List<IObserver<T>> Observers { get; } = [];

    public void Attach(IObserver<T> observer) => Observers.Add(observer);

    public void Detach(IObserver<T> observer) => Observers.Remove(observer);

    public void DetachAll() => Observers.Clear();

    public void Notify()
    {
        foreach (var observer in Observers)
        {
            Action<IObservable<T>> update = observer.Update;
            update.Raise(this);
        }
    }
}
