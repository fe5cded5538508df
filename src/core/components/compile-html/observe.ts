/** What each proxy stands for. */
const originals = new WeakMap<object, object>();

/**
 * Calls `onChange` when a member of `target`, or of an array or plain object inside it, gets another value. Only who reads
 * members from `target` meets proxies: none is stored in what others have too, since databases take no proxies.
 */
export function observe<T extends object>(target: T, onChange: () => void): T {
  const proxies = new WeakMap<object, object>();

  const wrap = <V extends object>(object: V): V => {
    const proxy = proxies.get(object) ?? new Proxy(object, handler);
    proxies.set(object, proxy);
    originals.set(proxy, object);
    return proxy as V;
  };

  /** A new object may hold proxies, too. */
  const unwrap = (value: unknown): unknown => {
    const original = originals.get(value as object);
    if (!original && isPlain(value) && !proxies.has(value)) {
      wrap(value);
      for (const [key, member] of Object.entries(value)) {
        const own = unwrap(member);
        if (own !== member) {
          Reflect.set(value, key, own);
        }
      }
    }
    return original ?? value;
  };

  const handler: ProxyHandler<object> = {
    get(object, key, receiver) {
      const value: unknown = Reflect.get(object, key, receiver);
      return isPlain(value) && !Object.isFrozen(object) ? wrap(value) : value;
    },
    set(object, key, given) {
      const before: unknown = Reflect.get(object, key);
      const value = unwrap(given);
      const done = Reflect.set(object, key, value);
      if (before !== value) {
        onChange();
      }
      return done;
    },
    deleteProperty(object, key) {
      const done = Reflect.deleteProperty(object, key);
      onChange();
      return done;
    },
  };

  return wrap(target);
}

function isPlain(value: unknown): value is object {
  return Array.isArray(value) || (value instanceof Object && Object.getPrototypeOf(value) === Object.prototype);
}
