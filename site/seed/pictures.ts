// The school's pictures, drawn as SVG.

const HAIR = {
  short: '<path d="M31 46c-3-20 8-29 20-29s22 9 18 29c-2-8-6-12-10-14-8 3-18 3-24 0-2 4-3 9-4 14z"/>',
  long: '<path d="M28 76c-3-14-2-30 0-38 3-14 12-21 22-21s19 7 22 21c2 8 3 24 0 38-4 2-8 1-10 0l1-36c-8-1-18-5-22-9-1 5-3 8-5 10l2 35c-2 1-6 2-10 0z"/>',
  bun: '<circle cx="50" cy="14" r="9"/><path d="M31 46c-2-18 8-28 19-28s21 10 19 28c-2-9-9-15-19-15s-17 6-19 15z"/>',
  curly:
    '<path d="M30 48c-7-3-6-11-2-14-2-7 4-13 9-13 3-6 11-7 15-4 6-3 13 0 14 6 6 2 8 8 5 13 3 4 2 10-2 12-1-7-4-11-8-13-8 2-17 1-23-1-4 3-7 7-8 14z"/>',
} as const;

/**
 * What `drawPortrait` can vary. The colours go into attributes as they stand, so each has to be a
 * value that SVG accepts as a fill and must not contain a quote.
 */
export interface Portrait {
  /**
   * Follows the keys of `HAIR`, so a new style there can be chosen here at once.
   */
  hair: keyof typeof HAIR;
  hairColour: string;
  skin: string;
  shirt: string;
  background: string;
  /**
   * Missing: none.
   */
  glasses?: boolean;
}

/**
 * Paints from back to front, as SVG has no other depth: the ground, hair behind the head, shirt,
 * neck, face, hair, eyes, mouth, glasses. A part moved up in the markup disappears behind those
 * that follow it.
 */
export function drawPortrait({ hair, hairColour, skin, shirt, background, glasses }: Portrait): string {
  // Long hair needs a second piece behind the neck. It spans 29 to 71, while the face spans 32 to
  // 68, so a strip of 3 shows on either side. The other styles lie wholly in front.
  const behind = hair === 'long' ? `<path fill="${hairColour}" d="M29 40h42v34H29z"/>` : '';
  // The lenses have their centres at 42.5 and 57.5 with a radius of 5.5, so they end at 48 and 52,
  // just where the bridge begins and ends. Without a fill of "none" they would be black and hide
  // the eyes.
  const frames =
    '<g fill="none" stroke="#2b2f38" stroke-width="1.6"><circle cx="42.5" cy="47" r="5.5"/><circle cx="57.5" cy="47" r="5.5"/><path d="M48 46.500q2-1 4 0"/></g>';
  // The shade under the chin is black at a tenth of its strength, so it darkens whatever skin
  // colour is given and needs no colour of its own.
  return svg(
    100,
    100,
    `<path fill="${background}" d="M0 0h100v100H0z"/>${behind}
    <path fill="${shirt}" d="M14 100c0-19 14-27 36-27s36 8 36 27z"/>
    <path fill="${skin}" d="M42 60h16v14c0 6-16 6-16 0z"/>
    <path fill="#000" opacity=".1" d="M42 64c5 4 11 4 16 0v5c-5 4-11 4-16 0z"/>
    <ellipse cx="50" cy="46" rx="18" ry="21" fill="${skin}"/>
    <g fill="${hairColour}">${HAIR[hair]}</g>
    <g fill="#2b2f38"><circle cx="43" cy="47" r="1.9"/><circle cx="57" cy="47" r="1.9"/></g>
    <path d="M43 56q7 6 14 0" fill="none" stroke="#2b2f38" stroke-width="1.8" stroke-linecap="round"/>
    ${glasses ? frames : ''}`,
  );
}

/** Stands for everybody without a picture. */
export const NOBODY = svg(
  100,
  100,
  '<path fill="#dfe4ea" d="M0 0h100v100H0z"/><g fill="#8d99a8"><circle cx="50" cy="40" r="18"/><path d="M14 100c0-25 15-36 36-36s36 11 36 36z"/></g>',
);

/**
 * Markup without an `svg` element around it, so that both logos can share it. It is drawn for a
 * square of 64.
 */
const HILL =
  '<path fill="#1a5394" d="M8 8h48v26c0 14-11 20-24 26C19 54 8 48 8 34z"/><path fill="#7fb069" d="M11 41q10-13 21-7 11-6 21 7c-4 8-12 12-21 16-9-4-17-8-21-16z"/><path fill="#fff" d="M30.500 37V25h3v12z"/><circle cx="32" cy="20" r="8.5" fill="#fff"/>';

/**
 * The emblem alone, for places with no room for the name.
 */
export const COMPACT_LOGO = svg(64, 64, HILL);
/**
 * As high as the compact logo, so the emblem keeps its size and place. The words begin at 72, to
 * the right of the emblem's square of 64.
 */
export const LOGO = svg(
  220,
  64,
  `${HILL}<g font-family="Georgia, serif" fill="#1a5394"><text x="72" y="34" font-size="27">Linden Hill</text><text x="73" y="54" font-size="14" letter-spacing="4">SCHOOL</text></g>`,
);
/**
 * Lines alone on a tile. The fill of "none" matters here, because SVG fills a path with black
 * unless told otherwise.
 */
export const COUNTY_ICON = svg(
  48,
  48,
  '<rect width="48" height="48" rx="10" fill="#2f6f62"/><path fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" d="M15 32V16M24 32V16M33 32V16M11 36h26M12 13l12-5 12 5"/>',
);

/**
 * Drawn for a cover of 320 by 180 and without a background, which `drawCover` puts beneath. The
 * triangles are white throughout and the flask mostly so, so these want a sky that is not pale.
 */
const MOTIFS = {
  pond: '<path fill="#2c7a7b" d="M0 130q80-30 160 0t160 0v50H0z"/><path fill="#205e63" d="M0 150q80-20 160 0t160 0v30H0z"/><g fill="#8fc26b"><path d="M210 122a34 12 0 1 0 40-6l-16 8z"/><path d="M70 138a26 9 0 1 0 30-5l-12 6z"/></g><g stroke="#3d6b35" stroke-width="4" fill="none"><path d="M40 136q-4-50 6-84M54 136q4-40-2-66"/></g><g fill="#7a4b2a"><rect x="42" y="34" width="9" height="26" rx="4.5"/><rect x="48" y="54" width="8" height="22" rx="4"/></g><circle cx="236" cy="117" r="8" fill="#f4a6b8"/>',
  triangles:
    '<g fill="none" stroke="#fff" stroke-width="4" stroke-linejoin="round"><path d="M60 140h130L60 50z"/><path d="M60 124h16v16"/><path d="M215 44l56 32-56 32z" opacity=".6"/></g><g fill="#fff" font-family="Georgia, serif" font-size="22" font-style="italic"><text x="42" y="100">a</text><text x="118" y="162">b</text><text x="130" y="88">c</text></g>',
  books:
    '<path fill="#8a5a34" d="M0 146h320v34H0z"/><g><path fill="#c8553d" d="M60 66h24v80H60z"/><path fill="#f2c14e" d="M86 54h18v92H86z"/><path fill="#2e5266" d="M106 74h28v72h-28z"/><path fill="#e9e3d5" d="M136 62h16v84h-16z"/><path fill="#588b5b" d="M176 84l22-8 24 66-22 8z"/><path fill="#fff" opacity=".7" d="M60 78h24v5H60zM106 88h28v5h-28z"/></g><circle cx="262" cy="122" r="20" fill="#fff"/><path fill="none" stroke="#fff" stroke-width="5" d="M280 114q14 2 2 16"/><path fill="#8a5a34" d="M246 116h32v5h-32z"/>',
  castle:
    '<path fill="#6b8f5e" d="M0 146q160-46 320 0v34H0z"/><path fill="#d9cbb0" d="M100 70h26v70h-26zM194 70h26v70h-26zM126 92h68v46h-68z"/><path fill="#b5543c" d="M96 70l17-30 17 30zM190 70l17-30 17 30z"/><path fill="#5b4a3a" d="M150 138v-20a10 10 0 0 1 20 0v20zM110 84h6v14h-6zM204 84h6v14h-6z"/><path fill="#d9cbb0" d="M126 84h10v8h-10zM146 84h10v8h-10zM166 84h10v8h-10zM184 84h10v8h-10z"/>',
  flask:
    '<path fill="#fff" opacity=".85" d="M142 36h36v6h-5v34l34 58q6 14-9 14h-76q-15 0-9-14l34-58V42h-5z"/><path fill="#ef8354" d="M128 106h64l15 28q6 14-9 14h-76q-15 0-9-14z"/><g fill="#fff" opacity=".8"><circle cx="150" cy="124" r="6"/><circle cx="170" cy="134" r="4"/><circle cx="166" cy="114" r="3"/><circle cx="160" cy="22" r="5"/><circle cx="172" cy="10" r="3"/></g>',
  paint:
    '<path fill="#f6ead7" d="M84 96c0-38 36-58 78-58s76 20 76 50-28 30-42 28-20 8-14 18-4 20-24 20c-44 0-74-24-74-58z"/><circle cx="116" cy="98" r="12" fill="#d1495b"/><circle cx="136" cy="68" r="12" fill="#edae49"/><circle cx="172" cy="58" r="12" fill="#00798c"/><circle cx="206" cy="76" r="12" fill="#66a182"/><path stroke="#8a5a34" stroke-width="8" stroke-linecap="round" d="M196 150l62-104"/><path fill="#2e4057" d="M252 52l12-24 2 30z"/>',
  cloud:
    '<circle cx="212" cy="62" r="30" fill="#f2c14e"/><path fill="#fff" d="M92 122a26 26 0 0 1 4-51 38 38 0 0 1 72-10 30 30 0 0 1 44 30 16 16 0 0 1-4 31z"/><g stroke="#2766ad" stroke-width="5" stroke-linecap="round"><path d="M112 138l-6 16M142 138l-6 16M172 138l-6 16M202 138l-6 16"/></g><path fill="#6b8f5e" d="M0 172q160-22 320 0v8H0z"/>',
} as const;

/**
 * Taken from the keys above, so a course plan that names a motif without a drawing does not
 * compile.
 */
export type Motif = keyof typeof MOTIFS;

/**
 * The sky fills the whole cover and comes first, or it would hide the motif. The makers' course,
 * with "triangles" and "#c8553d", gets white triangles on red.
 */
export function drawCover(motif: Motif, sky: string): string {
  return svg(320, 180, `<path fill="${sky}" d="M0 0h320v180H0z"/>${MOTIFS[motif]}`);
}

/** A medal on a ribbon. */
export function drawBadge(colour: string): string {
  // The ribbon comes first, so that the medal covers its upper ends. The inner circle of 33 on the
  // outer one of 42 leaves a golden rim 9 wide, whatever colour is given.
  return svg(
    120,
    120,
    `<path fill="#1a5394" d="M36 66 24 112l18-8 12 14 8-40zM84 66l12 46-18-8-12 14-8-40z"/>
    <circle cx="60" cy="48" r="42" fill="#edae49"/><circle cx="60" cy="48" r="33" fill="${colour}"/>
    <path fill="#fff" d="m60 24 7 15 17 2-12 12 3 17-15-8-15 8 3-17-12-12 17-2z"/>`,
  );
}

/** A sheet of paper on a tile. */
export function drawActivityIcon(colour: string): string {
  // The same colour paints the tile and the writing on the sheet, which makes the lines look cut
  // out of the paper. On a very pale colour both the sheet and its lines would be lost.
  return svg(
    48,
    48,
    `<rect width="48" height="48" rx="10" fill="${colour}"/>
    <path fill="#fff" d="M15 11h12l7 7v17a2 2 0 0 1-2 2H15a2 2 0 0 1-2-2V13a2 2 0 0 1 2-2z"/>
    <path fill="none" stroke="${colour}" stroke-width="2.4" stroke-linecap="round" d="M18 24h12M18 30h8"/>`,
  );
}

/** A map, much wider than high. */
export function drawPond(): string {
  // Six posts, 140 apart, at the height of the dashed footbridge, which runs from 60 to 940.
  // Joined with an empty string, since an array put straight into the template would bring commas
  // along.
  const posts = [150, 290, 430, 570, 710, 850].map((x) => `<circle cx="${x}" cy="92" r="8" fill="#2766ad"/>`).join('');
  // Each stalk rises 80 from the same depth with a slight bend. They have no colour here: the
  // group around them gives the stroke and switches off the fill.
  const reeds = [130, 150, 170, 190, 215].map((x) => `<path d="M${x} 250q6-40 0-80"/>`).join('');
  // Land, water, deep water, bridge, posts, reeds and words lie on each other in this order. The
  // label of the deep end is white because it stands on the darker water, and "Reeds" starts at
  // 240, just right of the last stalk at 215.
  return svg(
    1200,
    400,
    `<path fill="#dbe7c9" d="M0 0h1200v400H0z"/>
    <path fill="#7cc0c9" d="M120 210C140 90 520 110 700 130s420-10 420 110-260 120-500 110-520 0-500-140z"/>
    <path fill="#4a97a6" d="M760 200c60-40 270-40 280 40s-180 70-260 50-70-60-20-90z"/>
    <path fill="none" stroke="#a57b4f" stroke-width="12" stroke-dasharray="26 8" d="M60 92h880"/>${posts}
    <g fill="none" stroke="#3d6b35" stroke-width="6">${reeds}</g>
    <g font-family="Georgia, serif" font-size="26" fill="#23343b"><text x="60" y="62">North bank</text>
    <text x="240" y="240">Reeds</text><text x="840" y="250" fill="#fff">The deep end</text></g>`,
  );
}

/** A yellow iris in shallow water, with a line to each of its parts and room for a word at its end. */
export function drawIris(): string {
  // The four pointers are drawn last, so that no part of the plant covers them. Two end on the
  // right at 330 and two on the left at 136, which leaves well over a hundred units for a word on
  // either side. The words themselves are not in the drawing, so anything placed at those ends has
  // to follow when a pointer moves.
  return svg(
    480,
    360,
    `<path fill="#eaf4f4" d="M0 0h480v360H0z"/><path fill="#9fd0d6" d="M0 236q60-14 120 0t120 0 120 0 120 0v90H0z"/>
    <path fill="#8a6a4a" d="M0 300q120-16 240 0t240 0v60H0z"/>
    <g fill="none" stroke="#e9dcc3" stroke-width="4" stroke-linecap="round"><path d="M222 312q-16 12-22 34M236 316v34M250 314q10 14 22 32"/></g>
    <path fill="#d9b98a" d="M200 304q36-20 74 0 4 16-36 16t-38-16z"/>
    <path fill="none" stroke="#4d8b45" stroke-width="9" d="M238 304V90"/>
    <g fill="#66a35c"><path d="M228 304Q176 200 178 92q34 96 62 212z"/><path d="M244 304q42-82 74-150-14 92-58 150z"/></g>
    <g fill="#f2c22e"><path d="M238 98q-52-22-60 26 34 10 60-26zM238 98q52-22 60 26-34 10-60-26z"/><path d="M238 102q-32-44 0-78 32 34 0 78z"/></g>
    <path fill="#d08a1d" d="M238 104q-14 22 0 44 14-22 0-44z"/>
    <g fill="none" stroke="#23343b" stroke-width="2"><path d="M264 60h66M186 150h-50M244 204h86M204 338h-68"/></g>
    <g fill="#23343b"><circle cx="262" cy="60" r="4"/><circle cx="188" cy="150" r="4"/><circle cx="240" cy="204" r="4"/><circle cx="205" cy="338" r="4"/></g>`,
  );
}

/** A cell of a water plant: a nucleus, three chloroplasts, and much room in the middle. */
export function drawCell(): string {
  // Centre and turn in degrees. The shape is drawn around the point 0, 0 and SVG applies the
  // transforms from right to left, so each one first turns about its own middle and is then moved.
  // The second tilts by 30 and lands at 392, 118.
  const chloroplasts = [
    [118, 84, -20],
    [392, 118, 30],
    [250, 270, 0],
  ].map(
    ([x, y, turn]) =>
      `<g transform="translate(${x} ${y}) rotate(${turn})"><ellipse rx="38" ry="21" fill="#5f9e4f"/><path fill="none" stroke="#c4e3b4" stroke-width="4" d="M-20-6h40M-24 3h48M-14 11h28"/></g>`,
  );
  // The wall is the border of the rectangle, 12 thick and half of it outside the given edge. The
  // chloroplasts come last and so lie above the large space in the middle.
  return svg(
    480,
    320,
    `<path fill="#f4f1e6" d="M0 0h480v320H0z"/>
    <rect x="24" y="20" width="432" height="280" rx="46" fill="#dcebc6" stroke="#5b7f3a" stroke-width="12"/>
    <path fill="#b9dde3" d="M172 96q70-32 128 0t24 92-92 34-92-30 32-96z"/>
    <circle cx="110" cy="208" r="34" fill="#8d6aa8"/><circle cx="118" cy="200" r="12" fill="#5d3f78"/>${chloroplasts.join('')}`,
  );
}

/**
 * Has to stay a function declaration: `NOBODY` and the logos call it while the module loads,
 * before this point is reached, and a `const` would not be ready by then. The content is put in as
 * it stands, without escaping.
 */
function svg(width: number, height: number, content: string): string {
  // The view box and the size agree, so one unit is one pixel at natural size, and the picture
  // still scales when it is shown larger or smaller.
  const drawing = `viewBox="0 0 ${width} ${height}" width="${width}" height="${height}"`;
  // Without the namespace a browser does not show the text as a picture when it is loaded as a
  // file of its own.
  return `<svg xmlns="http://www.w3.org/2000/svg" ${drawing}>${content}</svg>`;
}
