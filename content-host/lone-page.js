/**
 * Runs in a page that belongs to no package, before its own scripts. Anybody may have written it, so it has an origin of its
 * own: it reaches no other page, and the browser keeps nothing for it. Its text becomes part of the page, so it uses nothing
 * outside itself.
 */
self.treatLonePage = ({ resolve, isOutside, onFollow }) => {
  /** Tells `changed` of each change. */
  const createStorage = (items, changed) => {
    const storage = new Proxy(items, {
      get: (_, name) => (name === 'length' ? Object.keys(items).length : (methods[name] ?? items[name])),
      set: (_, name, value) => {
        items[name] = String(value);
        changed();
        return true;
      },
      deleteProperty: (_, name) => {
        delete items[name];
        changed();
        return true;
      },
    });
    const methods = {
      getItem: (name) => items[name] ?? null,
      setItem: (name, value) => void (storage[name] = value),
      removeItem: (name) => void delete storage[name],
      clear: () => Object.keys(items).forEach(methods.removeItem),
      key: (index) => Object.keys(items)[index] ?? null,
    };
    return storage;
  };

  /** The name of its frame is all that a page finds again when it is loaded anew. */
  const readStored = () => {
    try {
      return JSON.parse(window.name);
    } catch {
      return {};
    }
  };

  const provideStorages = () => {
    const stored = readStored();
    const keep = () => (window.name = JSON.stringify(all));
    const all = Object.fromEntries(
      ['localStorage', 'sessionStorage'].map((name) => [name, { __proto__: null, ...stored?.[name] }]),
    );
    for (const [name, items] of Object.entries(all)) {
      Object.defineProperty(window, name, { value: createStorage(items, keep) });
    }
    // To ask for it would end the page's script.
    Object.defineProperty(document, 'cookie', { get: () => '', set: () => {} });
  };

  const openOutside = ({ href }) => parent.postMessage({ open: href }, location.origin);

  provideStorages();
  window.open = (address) => {
    const url = address && resolve(address);
    if (url && isOutside(url)) {
      openOutside(url);
    }
    return null;
  };
  /** The browser's back button belongs to the app. */
  const show = (event, url) => {
    event.preventDefault();
    location.replace(url);
  };
  onFollow((event, url) => {
    if (isOutside(url)) {
      event.preventDefault();
      openOutside(url);
    } else if (url.origin === location.origin) {
      show(event, url);
    }
  });
  addEventListener('submit', (event) => {
    const { target: form, submitter, defaultPrevented } = event;
    const url = resolve(form.getAttribute('action') ?? '');
    if (!defaultPrevented && url?.origin === location.origin && !/^post$/i.test(form.getAttribute('method'))) {
      url.search = new URLSearchParams(new FormData(form, submitter));
      show(event, url);
    }
  });
};
