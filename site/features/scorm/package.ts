/*
 * Builds a small package of web pages as a zip file in memory. The pages share one style sheet and
 * one script; the script looks for the run-time interface in the windows above and starts the
 * session as soon as it loads, and the buttons in the pages then use its api and set. When the
 * page is left, the script writes the time spent and ends the session.
 */
import { strToU8, zipSync } from 'fflate';

/** Finds the run-time interface as packages do, and leaves the page as they do. */
const SCRIPT = `let api, above = window;
while (!(api = above.API) && above.parent !== above) above = above.parent;
const started = Date.now();
api.LMSInitialize('');
const get = (name) => api.LMSGetValue(name);
const set = (name, value) => api.LMSSetValue(name, value);
function finish() {
  const seconds = Math.ceil((Date.now() - started) / 1000);
  const write = (value) => String(Math.floor(value)).padStart(2, '0');
  set('cmi.core.session_time', [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(write).join(':'));
  api.LMSFinish('');
}
addEventListener('unload', finish);
`;

/**
 * The pages share this sheet through the link that write puts into their heads, so its name there
 * and in the list of files must stay the same.
 */
const STYLE = `body { max-width: 34rem; margin: 0 auto; padding: 1.5rem 1rem; font: 1.0625rem/1.6 Georgia, serif; color: #23343b; background: #f7f6ee; }
h1 { font-size: 1.6rem; line-height: 1.2; color: #205e63; }
button { display: block; min-height: 3rem; margin: .5rem 0; padding: .5rem 1rem; border: 1px solid #205e63; border-radius: 8px; background: #fff; color: #205e63; font: inherit; }
input { min-height: 2.5rem; font: inherit; }
`;

/**
 * Title and body go in as markup, unchanged, so they have to be written as HTML. The script is
 * loaded in the head as a classic one: that makes its top-level names visible to the onclick code
 * in the body. As a module it would keep them to itself, and the buttons would fail.
 */
function write(title: string, body: string): string {
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><link rel="stylesheet" href="style.css"><script src="tracking.js"></script></head>
<body><h1>${title}</h1>${body}</body></html>`;
}

/**
 * The names are those inside the zip, and the launch files in the seed point to them. The name of
 * an animal also lands inside a quoted string within an attribute, so a quote in it would break
 * its button.
 */
const FILES = {
  'style.css': STYLE,
  'tracking.js': SCRIPT,
  'listen.html': write(
    'Listen to the pond',
    `<p>Two short knocks, like wet pebbles: that is the common frog. A long purr is the toad. Newts say nothing at all.</p>
    <button onclick="set('cmi.core.lesson_location', 'heard'); set('cmi.core.lesson_status', 'completed'); api.LMSCommit(''); document.querySelector('output').textContent = 'Well listened. The quiz is open now.'">I have listened</button>
    <p><output></output></p>`,
  ),
  'quiz.html': write(
    'Who was that?',
    `<p>A long purr at dusk, from the reeds. Who is it?</p>
    ${[
      ['A toad', 100],
      ['A frog', 40],
      ['A newt', 0],
    ]
      .map(
        ([name, score]) =>
          `<button onclick="set('cmi.interactions.0.id', 'purr'); set('cmi.interactions.0.student_response', '${name}'); set('cmi.core.score.raw', ${score}); api.LMSCommit(''); document.querySelector('output').textContent = '${score} points'">${name}</button>`,
      )
      .join('')}
    <p><output></output></p>`,
  ),
  'map.html': write('Map of the pond', '<p>North: the reeds. South: the planks. In the middle: the heron’s stone.</p>'),
  'calls.html': write(
    'Every call',
    `<form onsubmit="event.preventDefault(); const [call, ...args] = this.call.value.split(' '); document.querySelector('output').textContent = api[call](...(args.length ? args : [''])) + ' (' + api.LMSGetLastError() + ')'">
    <label>Call <input name="call" value="LMSGetValue cmi.core.student_name"></label><button>Run</button></form><p><output></output></p>`,
  ),
};

/**
 * Packed once, when the module loads, and shared by the seeded packages that bring no content of
 * their own. pack may stand below, as function declarations are hoisted; FILES may not.
 */
export const FROG_PACKAGE = pack(FILES);

/**
 * Takes texts by their names in the zip. strToU8 turns them into UTF-8, which matches the charset
 * that the pages declare.
 */
export function pack(files: Readonly<Record<string, string>>): Uint8Array<ArrayBuffer> {
  const entries = Object.entries(files).map(([name, text]) => [name, strToU8(text)]);
  // Level 0 stores the files without compressing them.
  return zipSync(Object.fromEntries(entries), { level: 0 }) as Uint8Array<ArrayBuffer>;
}
