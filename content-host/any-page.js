/**
 * Runs in every page that others wrote, before its own scripts, and gives what reads its links. Its text becomes part of the
 * page, so it uses nothing outside itself.
 */
self.treatAnyPage = () => {
  /** How long a page gets to lay itself out, in milliseconds. */
  const SETTLED = 1000;

  /** While the app covers this page it has no size, and some browsers forget how far it was scrolled. */
  const keepPlace = () => {
    let place;
    let isCovered = false;
    new IntersectionObserver((changes) => {
      const wasCovered = isCovered;
      isCovered = !changes.at(-1).boundingClientRect.width;
      if (wasCovered && !isCovered && place) {
        scrollTo({ ...place, behavior: 'instant' });
      }
    }).observe(document.documentElement);
    addEventListener('scroll', () => {
      if (!isCovered) {
        place = { left: scrollX, top: scrollY };
      }
    });
  };

  const resolve = (address) =>
    URL.canParse(address, document.baseURI) ? new URL(address, document.baseURI) : undefined;
  const isOutside = ({ protocol, origin }) => /^(https?|mailto|tel|geo):$/.test(protocol) && origin !== location.origin;

  /** Hears of each link that the user follows, unless the page deals with it. */
  const onFollow = (listener) =>
    addEventListener('click', (event) => {
      const link = event.composedPath().find((element) => element.matches?.('a, area'));
      const address = link?.href?.baseVal ?? link?.href;
      const url = address && resolve(address);
      if (url && !event.defaultPrevented) {
        listener(event, url, link);
      }
    });

  /** Browsers offer what was typed in a field in each other one of its name, whoever comes to that. */
  const avoidFormHistory = (root) => {
    const listen = (name, heed) => root.addEventListener(name, ({ target }) => heed(target), { capture: true });
    listen('focusin', (field) => field.matches?.('input') && field.setAttribute('autocomplete', 'off'));
    // A frame that a script has filled runs nothing of this.
    listen('load', ({ contentDocument }) => contentDocument && avoidFormHistory(contentDocument));
  };

  /** The document does not hear of a step from one field to the next within such a root. */
  const treatShadowRoots = () => {
    const { attachShadow } = Element.prototype;
    Element.prototype.attachShadow = function (options) {
      const root = attachShadow.call(this, options);
      avoidFormHistory(root);
      return root;
    };
  };

  keepPlace();
  avoidFormHistory(document);
  treatShadowRoots();
  addEventListener('load', () => setTimeout(() => dispatchEvent(new Event('resize')), SETTLED));
  return { resolve, isOutside, onFollow };
};
