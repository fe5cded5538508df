/**
 * Runs in the page above the package: holds the objects that the package looks for in the windows above it, and passes
 * on what it asks of the app. Its text becomes part of that page, so it uses nothing outside itself.
 */
self.startHostPage = (app) => {
  const root = `/packages/${new URLSearchParams(location.search).get('key')}/`;

  const start = ({ page, texts, objects }, port) => {
    navigator.serviceWorker.onmessage = ({ data, ports }) => port.postMessage(data, [...ports]);
    for (const { name, create, data } of objects) {
      window[name] = (0, eval)(`(${create})`)(data, (message) => port.postMessage({ object: name, message }));
    }
    /** Where the package has been: the frame and the address of each page that it left. */
    const earlier = [];
    window.packageHost = {
      left: (frame) => earlier.push([frame, frame.location.href]),
      goBack: (steps) => {
        const [left, address] = earlier.splice(-steps).at(0) ?? [];
        left?.location.replace(address);
      },
      /** Sandboxes let a page lead only the frames below it to another one. All are below this one. */
      show: (frame, address) => {
        frame.location = address;
      },
      openOutside: (address) => port.postMessage({ open: address }),
      textFileUrl: ({ origin, pathname }) => {
        const file = texts.get(decodeURIComponent(pathname).replace(root, ''));
        return file && origin === location.origin ? URL.createObjectURL(file) : undefined;
      },
    };
    const frame = document.createElement('iframe');
    frame.title = document.title;
    frame.allow = 'autoplay; fullscreen; unload';
    frame.onload = () => port.postMessage({ loaded: true });
    frame.src = root + page;
    document.body.append(frame);
  };

  addEventListener('message', function listener({ source, origin, data, ports }) {
    if (source === parent && origin === app) {
      removeEventListener('message', listener);
      start(data, ports[0]);
    }
  });
  parent.postMessage('ready', app);
};
