/** Calls `onChange` when a member of `target`, or of an array or plain object inside it, gets another value. */
export function observe<T extends object>(target: T, onChange: () => void): T {
  const proxies = new WeakMap<object, object>();

  const wrap = <V extends object>(object: V): V => {
    const proxy = proxies.get(object) ?? new Proxy(object, handler);
    proxies.set(object, proxy);
    // What is read here and set elsewhere is not wrapped twice.
    proxies.set(proxy, proxy);
    return proxy as V;
  };

  const handler: ProxyHandler<object> = {
    get(object, key, receiver) {
      const value: unknown = Reflect.get(object, key, receiver);
      return isPlain(value) && !Object.isFrozen(object) ? wrap(value) : value;
    },
    set(object, key, value) {
      const before: unknown = Reflect.get(object, key);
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
