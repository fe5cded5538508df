import DOMPurify, { type Config, type DOMPurify as Purifier } from 'dompurify';
import { addProtocol } from './add-protocol';
import { holdFrame } from './held-frames';
import { limitEffort } from './limit-effort';
import { untangle } from './parse-html';
import { tameLetters } from './tame-letters';
import { keepUsualLooks } from './text-looks';

/** DOMPurify puts it before each id and name, so that none of them stands for something of the app. */
const OWN_NAME = 'user-content-';

const FIELDS = ['button', 'datalist', 'input', 'optgroup', 'option', 'select', 'textarea'];

/**
 * With them an element shows above the whole app, or opens what belongs to it. For who listens to the screen it would be all
 * that there is, or take in what stands elsewhere.
 */
const OVER_THE_APP = [
  'aria-modal',
  'aria-owns',
  'command',
  'commandfor',
  'popover',
  'popovertarget',
  'popovertargetaction',
];

/** Sound and film begin when somebody taps them. */
const UNASKED = ['autoplay', 'preload'];

/**
 * They say what `keepUsualLooks` takes from styles: pictures that tell who reads, filters, letters that grow within each
 * other. And whoever goes through the app by keyboard would come to a thousand places of the text first.
 */
const UNUSUAL = ['background', 'filter', 'mathsize', 'overflow', 'scriptlevel', 'tabindex'];

/**
 * Other sizes of a picture. What is copied from a page names them as that page does, and the site gives its own with the key
 * of `src` only.
 */
const OTHER_SIZES = ['srcset'];

/**
 * A style sheet would reach the whole app. Browsers need minutes for a thousand parts that move, and for filters. The pictures
 * in a drawing come past `CoreExternalContent`.
 */
const FORBIDDEN = [
  'animatecolor',
  'animatemotion',
  'animatetransform',
  'dialog',
  'filter',
  'form',
  'image',
  'marquee',
  'style',
];

/** Pictures, sound and film, but no drawings: in a picture their parts may stand for thousands of others. */
const GOOD_DATA = /^data:(?:audio|image|video)\/[\w.-]+[;,]/i;

const COMMON: Config = {
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['allowfullscreen', 'target-src'],
  FORBID_ATTR: [...OVER_THE_APP, ...UNASKED, ...UNUSUAL, ...OTHER_SIZES],
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel|geo):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  RETURN_DOM: true,
};

const TEXT: Config = {
  ...COMMON,
  // Fields and buttons could ask for a password in the app's name.
  FORBID_TAGS: [...FORBIDDEN, ...FIELDS],
  ALLOW_DATA_ATTR: false,
  SANITIZE_NAMED_PROPS: true,
};

/** Leads from an element in an editor to what the site wrote. */
export const SOURCE_MARK = 'data-source';

const EDITED: Config = { ...TEXT, ADD_ATTR: [...(COMMON.ADD_ATTR as string[]), SOURCE_MARK] };

/** Answers are sent under the names that the site gave to the fields. */
const QUESTION: Config = { ...COMMON, FORBID_TAGS: FORBIDDEN };

/** Attributes of drawings that name another part of them. */
const PAINTS = ['clip-path', 'fill', 'marker-end', 'marker-mid', 'marker-start', 'mask', 'stroke', 'style'];

const FOREIGN_NAME = new RegExp(`url\\(\\s*["']?#(?!${OWN_NAME})`, 'gi');

const ADDRESSES = ['src', 'href', 'poster', 'target-src'];

const REFERENCES = ['aria-describedby', 'aria-labelledby', 'for', 'headers', 'usemap'];

/** HTML that a site or its users wrote, without anything that could act in the app's name or leave its place. */
export const cleanHtml = createCleaner(TEXT);

/** The same for a text in an editor: its marks stay. */
export const cleanEditedHtml = createCleaner(EDITED);

/** The same for a text in which the learner answers: its fields and their data stay. */
export const cleanQuestionHtml = createCleaner(QUESTION);

/** Reads its configuration only once: a page shows a hundred texts. */
function createCleaner(config: Config): (html: string) => string {
  let purifier: Purifier | undefined;
  return (html) => {
    purifier ??= createPurifier(config);
    const text = purifier.sanitize(untangle(html)) as unknown as HTMLElement;
    limitEffort(text);
    return tameLetters(text.innerHTML);
  };
}

function createPurifier(config: Config): Purifier {
  const purifier = DOMPurify(window);
  purifier.addHook('uponSanitizeAttribute', (_, attribute) => {
    if (/^data:/i.test(attribute.attrValue) && !GOOD_DATA.test(attribute.attrValue)) {
      attribute.keepAttr = false;
    }
  });
  purifier.addHook('afterSanitizeAttributes', (element) => {
    if (config.SANITIZE_NAMED_PROPS) {
      nameOwnElements(element);
    }
    // After all that is changed as text.
    keepUsualLooks(element as HTMLElement);
    nameProtocols(element);
    if (element.tagName === 'IFRAME') {
      keepForeignPage(element as HTMLIFrameElement);
    } else if (element.matches('input, select, textarea')) {
      keepUnfilled(element);
    }
  });
  purifier.setConfig(config);
  return purifier;
}

/** A text has no address of its own by which others could be completed until it stands in the page. */
function nameProtocols(element: Element): void {
  for (const name of ADDRESSES) {
    const address = element.getAttribute(name);
    if (address) {
      element.setAttribute(name, addProtocol(address));
    }
  }
}

/** A page of the app's own origin could read what the app keeps. */
function keepForeignPage(frame: HTMLIFrameElement): void {
  const address = frame.getAttribute('src') ?? '';
  const page = URL.canParse(address, location.href) ? new URL(address, location.href) : undefined;
  if (page && /^https?:$/.test(page.protocol) && page.origin !== location.origin) {
    frame.setAttribute('src', page.href);
    frame.setAttribute('loading', 'lazy');
    holdFrame(frame);
  } else {
    frame.remove();
  }
}

/**
 * Browsers put the saved password into every field of that type, also into one that nobody sees. With one tap on a name they
 * fill in an address, too: Chromium does so in spite of "off", but not where it does not know the purpose.
 */
function keepUnfilled(field: Element): void {
  if (field.matches('[type="password" i]')) {
    field.removeAttribute('type');
  }
  field.setAttribute('autocomplete', 'none');
}

/** Links and references inside the text lead to the names that DOMPurify has given. */
function nameOwnElements(element: Element): void {
  const inner = element.getAttribute('href')?.startsWith('#') ? ['href'] : [];
  for (const attribute of [...REFERENCES, ...inner]) {
    const names = element.getAttribute(attribute);
    if (names) {
      const own = names.replace(/[^\s#]+/g, (name) => (name.startsWith(OWN_NAME) ? name : OWN_NAME + name));
      element.setAttribute(attribute, own);
    }
  }
  if (element instanceof SVGElement) {
    for (const attribute of PAINTS) {
      const paint = element.getAttribute(attribute);
      if (paint?.includes('url')) {
        element.setAttribute(attribute, paint.replace(FOREIGN_NAME, `$&${OWN_NAME}`));
      }
    }
  }
}
