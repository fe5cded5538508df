/*
 * Builds two small websites as plain objects that map a file's path to its content. The pages go
 * through one template, share one style sheet and link to each other by relative addresses. A path
 * is therefore also a promise to the other files: whoever renames or moves one must change the
 * links that lead to it and the folder given to the template. The pictures are drawn once, when
 * the module loads.
 */
import { drawCover, drawPond } from './pictures';

/** Small webs of pages that link to each other, as teachers make them with other programs. */

const STYLE = `body { max-width: 38rem; margin: 0 auto; padding: 1rem; font: 1.0625rem/1.6 Georgia, serif; color: #23343b; background: #f7f6ee; }
h1 { font-size: 1.6rem; line-height: 1.2; color: #205e63; }
img { max-width: 100%; height: auto; border-radius: 8px; }
a { color: #1a5394; }
nav { display: flex; justify-content: space-between; margin-top: 2rem; padding-top: 1rem; border-top: 1px solid #c9d3c0; }
`;

/**
 * `folder` leads from the page back to the top, where style.css lies, and has to end with a slash:
 * "stops/planks.html" passes "../" and gets "../style.css", while a page at the top passes
 * nothing.
 */
function write(title: string, body: string, folder = ''): string {
  // Title and body go in unescaped, so both must already be valid HTML; the title appears twice,
  // in the head and as the heading.
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><link rel="stylesheet" href="${folder}style.css"></head><body><h1>${title}</h1>${body}</body></html>`;
}

/**
 * The pages form a ring: gate, planks, reeds and home again. The empty span on the first page
 * holds the left place in the nav, so that the only link still stands on the right.
 */
export const POND_WALK = {
  'index.html': write(
    'A walk around the pond',
    `<p><img src="pictures/pond.svg" alt="Map of the pond, with planks along the north bank" width="1200" height="400"></p>
    <p>It takes twenty minutes, or an hour if you stop where you should. Wear boots. Start at the gate, and keep the
    water on your left.</p><nav><span></span><a href="stops/planks.html">First stop: the planks</a></nav>`,
  ),
  'style.css': STYLE,
  'pictures/pond.svg': drawPond(),
  'pictures/reeds.svg': drawCover('pond', '#bfe3e0'),
  'stops/planks.html': write(
    'The planks',
    `<p>Six blue posts hold them up. Look down between the third and the fourth: the water is only as deep as your arm,
    and the sun reaches the bottom. This is where the frogs put their eggs.</p>
    <nav><a href="../index.html">Back to the gate</a><a href="reeds.html">Next: the reeds</a></nav>`,
    '../',
  ),
  'stops/reeds.html': write(
    'The reeds',
    `<p><img src="../pictures/reeds.svg" alt="Reeds and a water lily" width="320" height="180"></p>
    <p>Stand still and count to a hundred. Something that you had taken for a stick will move.</p>
    <nav><a href="planks.html">Back to the planks</a><a href="../index.html">Home</a></nav>`,
    '../',
  ),
};

/**
 * The numbers in the text depend on each other: hands at knots 1, 4 and 8 of twelve make sides of
 * 3, 4 and 5, with the right angle at knot 4.
 */
export const ROPE_PACKAGE = {
  'start.html': write(
    'A rope with twelve knots',
    `<p>Take a rope. Tie twelve knots into it, each as far from the next as your forearm is long, and join the ends. Now
    you own a tool that is older than the pyramids.</p>`,
  ),
  'style.css': STYLE,
  'corner/make.html': write(
    'Make a corner',
    `<p><img src="triangle.svg" alt="A right triangle with the sides a, b and c" width="320" height="180"></p>
    <p>One person holds the first knot, one the fourth, one the eighth. Pull until the rope is tight. The corner at the
    fourth knot is a right angle, every time.</p><p>Not sure? <a href="check.html">Check it with a book.</a></p>`,
    '../',
  ),
  'corner/check.html': write(
    'Check the corner',
    '<p>Put the corner of a book into the corner of the rope. If you see light between them, pull harder.</p>',
    '../',
  ),
  'corner/triangle.svg': drawCover('triangles', '#2766ad'),
  'why.html': write(
    'Why it works',
    `<p>Three, four and five. Three times three is nine, four times four is sixteen, and together they make twenty-five,
    which is five times five. No other three numbers this small do that.</p>`,
  ),
};
