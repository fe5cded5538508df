/** What was found in the pond, drawn on 320 by 240. */
const MOTIFS = {
  newt: '<path fill="#6b5b3e" d="M46 132c30-34 92-44 138-24 34 14 60 40 92 34-30 24-66 10-96-4-40 18-94 16-134-6z"/><g stroke="#6b5b3e" stroke-width="9" stroke-linecap="round"><path d="M96 142l-16 30M112 104l-10-28M182 136l14 30M176 106l18-24"/></g><circle cx="70" cy="122" r="5" fill="#fff"/><g fill="#d98b2b"><circle cx="110" cy="126" r="5"/><circle cx="134" cy="118" r="5"/><circle cx="158" cy="128" r="5"/></g>',
  frog: '<ellipse cx="160" cy="146" rx="74" ry="46" fill="#5f9e4f"/><path fill="#4d8440" d="M92 176q-34 20-40-2t44-40zM228 176q34 20 40-2t-44-40z"/><circle cx="128" cy="100" r="20" fill="#5f9e4f"/><circle cx="192" cy="100" r="20" fill="#5f9e4f"/><g fill="#fff"><circle cx="128" cy="96" r="11"/><circle cx="192" cy="96" r="11"/></g><circle cx="128" cy="96" r="5"/><circle cx="192" cy="96" r="5"/><path fill="none" stroke="#2f5628" stroke-width="4" d="M122 146q38 22 76 0"/>',
  dragonfly:
    '<g fill="#fff" opacity=".8"><ellipse cx="108" cy="92" rx="62" ry="14" transform="rotate(16 108 92)"/><ellipse cx="212" cy="92" rx="62" ry="14" transform="rotate(-16 212 92)"/><ellipse cx="114" cy="126" rx="52" ry="12" transform="rotate(-10 114 126)"/><ellipse cx="206" cy="126" rx="52" ry="12" transform="rotate(10 206 126)"/></g><path stroke="#1f6f8b" stroke-width="13" stroke-linecap="round" d="M160 84v112"/><circle cx="160" cy="66" r="15" fill="#174f63"/>',
  snail:
    '<path fill="#c9a66b" d="M70 180q10-26 60-22h96q24 0 34-32 14 4 8 24-8 34-44 34H76z"/><circle cx="156" cy="124" r="48" fill="#8a5a34"/><path fill="none" stroke="#e9d3b0" stroke-width="7" d="M156 124q10-12 18 2t-18 22-30-24 32-36 38 40"/><path stroke="#c9a66b" stroke-width="5" d="M258 128l8-28M266 132l18-22"/>',
  lily: '<path fill="#3f7d4a" d="M52 156a108 34 0 1 0 108-34l-10 30z"/><g fill="#f4a6b8"><path d="M160 140q-46-12-44-54 38 8 44 54zM160 140q46-12 44-54-38 8-44 54z"/><path fill="#f9c7d2" d="M160 142q-24-38 0-76 24 38 0 76z"/></g><circle cx="160" cy="134" r="9" fill="#f2c14e"/>',
  bird: '<path stroke="#c98a3a" stroke-width="6" d="M150 164v48M170 164v48"/><ellipse cx="158" cy="136" rx="66" ry="38" fill="#6d8299"/><path fill="none" stroke="#6d8299" stroke-width="18" stroke-linecap="round" d="M206 120q34-20 14-58"/><path fill="#e0a33a" d="M226 50l44 10-42 12z"/><circle cx="220" cy="58" r="4"/><path fill="#4f6073" d="M100 132q40-26 90 4-44 30-90-4z"/>',
} as const;

/**
 * The type follows the keys of MOTIFS, so a new drawing counts as a motif as soon as it is added
 * there. A find that uses it also needs its row in KINDS in seed.ts, which is looked up by the
 * same key.
 */
export type FindMotif = keyof typeof MOTIFS;

/**
 * The result is a complete SVG document, since makeContent stores it as a file of its own; without
 * the xmlns a browser would not draw such a file as a picture. Its 320 by 240 are also the width
 * and height of the Picture field, so a change of size concerns both places.
 */
export function drawFind(motif: FindMotif): string {
  // SVG paints in the order of the elements: first the pale backdrop over the whole area, then the
  // water, whose wavy edge starts at y 172 and which reaches 68 down to the bottom at 240, and
  // last the motif. Put earlier, the motif would vanish behind the backdrop.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 240" width="320" height="240">
    <path fill="#cfe8e5" d="M0 0h320v240H0z"/><path fill="#a5d2cf" d="M0 172q80-20 160 0t160 0v68H0z"/>${MOTIFS[motif]}</svg>`;
}

/** Behind the list of finds. */
export const RIPPLES = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 60" width="240" height="60">
  <path fill="none" stroke="#cfe3e6" stroke-width="3" d="M0 20q30-14 60 0t60 0 60 0 60 0M0 44q30-14 60 0t60 0 60 0 60 0"/></svg>`;
