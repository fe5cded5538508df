/**
 * Runs in the page above the package: holds the objects that the package looks for in the windows above it, and passes
 * on what it asks of the app. Its text becomes part of that page, so it uses nothing outside itself.
 */
self.startHostPage = (app) => {
  /** The app opens only what was tapped here, which the browser itself tells it, if it can. */
  const TAP = { includeUserActivation: true };
  const root = `/packages/${new URLSearchParams(location.search).get('key')}/`;

  /**
   * Packages look for objects in one window after the other, up to one that is its own parent. This one is: the app's own is
   * closed to them, and to ask it for anything would end their scripts.
   */
  const endClimbs = () => {
    /** Some look for `top`, which they would never find. No package is that deep. */
    const MOST_STEPS = 10_000;
    let steps = 0;
    const get = () => {
      if (!steps++) {
        setTimeout(() => (steps = 0));
      }
      return steps > MOST_STEPS ? null : window;
    };
    Object.defineProperty(window, 'parent', { get });
  };

  const createFrame = () => {
    const frame = document.createElement('iframe');
    frame.title = document.title;
    frame.allow = 'autoplay; fullscreen; unload';
    return frame;
  };

  /** What the pages that stand above the package find as if they were windows. */
  const opened = new Map();

  const openAbove = (name, opener, label) => {
    const dialog = document.createElement('dialog');
    const button = document.createElement('button');
    const frame = createFrame();
    const close = () => {
      dialog.close();
      dialog.remove();
    };
    button.textContent = label;
    button.onclick = close;
    dialog.oncancel = close;
    frame.name = name;
    dialog.append(button, frame);
    document.body.append(dialog);
    dialog.showModal();
    opened.set(frame.contentWindow, { opener, close });
    return frame.contentWindow;
  };

  const start = ({ page, isNewSession, texts, objects, labels }, port) => {
    if (isNewSession) {
      sessionStorage.clear();
    }
    endClimbs();
    navigator.serviceWorker.onmessage = ({ data, ports }) => port.postMessage(data, [...ports]);
    for (const { name, create, data } of objects) {
      window[name] = (0, eval)(`(${create})`)(data, (message) => port.postMessage({ object: name, message }));
    }
    /** Where the package has been: the frame and the address of each page that it left. */
    const earlier = [];
    window.packageHost = {
      labels,
      left: (frame) => earlier.push([frame, frame.location.href]),
      goBack: (steps) => {
        const [left, address] = earlier.splice(-steps).at(0) ?? [];
        left?.location.replace(address);
      },
      /** The browser opens none for packages: it could outlive them, and reach what comes after. */
      openWindow: (name, opener) => {
        const page = openAbove(name, opener, labels.close);
        window.packageHost.treatWindow(page);
        return page;
      },
      treatWindow: (page) => Object.assign(page, opened.get(page)),
      /** Sandboxes let a page lead only the frames below it to another one. All are below this one. */
      show: (frame, address) => {
        frame.location = address;
      },
      openOutside: (address) => port.postMessage({ open: address }, TAP),
      openDocument: ({ pathname }) => port.postMessage({ document: pathname.replace(root, '') }, TAP),
      textFileUrl: ({ origin, pathname }) => {
        const file = texts.get(decodeURIComponent(pathname).replace(root, ''));
        return file && origin === location.origin ? URL.createObjectURL(file) : undefined;
      },
    };
    const frame = createFrame();
    const show = (src, name) => {
      let isNew = true;
      frame.onload = () => {
        const { contentDocument, contentWindow } = frame;
        // Some browsers load a page with an origin of its own anew past the service worker, but not into a new frame.
        if (!isNew && contentDocument && !contentWindow.navigator.serviceWorker.controller) {
          show(contentWindow.location.href, contentWindow.name);
        }
        isNew = false;
        port.postMessage({ loaded: true });
      };
      frame.remove();
      document.body.append(Object.assign(frame, { src, name }));
    };
    show(root + page, '');
    // A page that belongs to no package cannot call `openOutside`.
    addEventListener('message', ({ source, data }) => {
      if (source === frame.contentWindow && typeof data?.open === 'string') {
        window.packageHost.openOutside(data.open);
      }
    });
  };

  addEventListener('message', function listener({ source, origin, data, ports }) {
    if (source === parent && origin === app) {
      removeEventListener('message', listener);
      start(data, ports[0]);
    }
  });
  parent.postMessage('ready', app);
};
