// The pictures of the front page, drawn as SVG. What matters stands in the middle: phones show no more than that.

const WIDTH = 1200;
/**
 * Used for the frame alone. The scenes have 1200 and 520 written into their paths, so a new size
 * means redrawing them too.
 */
const HEIGHT = 520;

/**
 * The tower is 56 wide from 572, so its middle, like that of the clock and the door, is at 600,
 * half the width of the slide. The near hill is painted before the building, which therefore
 * stands on top of it.
 */
const HILL_AND_SCHOOL = `
  <path fill="#cfe6f2" d="M0 0h1200v520H0z"/><circle cx="760" cy="110" r="46" fill="#ffe9a8"/>
  <g fill="#fff" opacity=".9"><ellipse cx="260" cy="120" rx="90" ry="22"/><ellipse cx="320" cy="104" rx="60" ry="24"/>
  <ellipse cx="980" cy="150" rx="110" ry="20"/><ellipse cx="930" cy="134" rx="56" ry="22"/></g>
  <path fill="#9cc3a0" d="M0 400q300-120 620-60t580-40v220H0z"/><path fill="#6f9f6e" d="M0 470q330-190 640-130t560 110v70H0z"/>
  <g><path fill="#efe6d3" d="M470 232h260v120H470z"/><path fill="#b5543c" d="M452 236l148-72 148 72z"/>
  <path fill="#e2d5ba" d="M572 120h56v232h-56z"/><path fill="#8f3f2d" d="M562 124l38-56 38 56z"/>
  <circle cx="600" cy="158" r="17" fill="#fff"/><path stroke="#2b2f38" stroke-width="3" stroke-linecap="round" d="M600 158v-11M600 158l8 5"/>
  <path fill="#5b4a3a" d="M584 352v-40a16 16 0 0 1 32 0v40z"/></g>
  <g fill="#6fa3c4"><path d="M490 258h24v30h-24zM530 258h24v30h-24zM646 258h24v30h-24zM686 258h24v30h-24zM490 304h24v30h-24zM530 304h24v30h-24zM646 304h24v30h-24zM686 304h24v30h-24z"/></g>
  <path fill="none" stroke="#e9dcbc" stroke-width="22" stroke-linecap="round" d="M600 360q-10 50 60 80t40 90"/>
  <g fill="#3f7350"><circle cx="400" cy="330" r="44"/><circle cx="366" cy="352" r="32"/><circle cx="812" cy="336" r="40"/><circle cx="850" cy="362" r="30"/></g>
  <g fill="#6b4a32"><path d="M394 360h12v44h-12zM806 366h12v40h-12z"/></g>`;

/**
 * The sun and its bands of light on the water share the middle at 600. The bird has a group with
 * its own origin, so it can be moved by its `translate` alone; its numbers are counted from there,
 * and the negative ones lie above or to the left.
 */
const POND = `
  <path fill="#f7d9b0" d="M0 0h1200v520H0z"/><circle cx="600" cy="210" r="64" fill="#f29e6b"/>
  <path fill="#7d9a78" d="M0 250q260-60 560-24t640-16v120H0z"/><path fill="#2c6f7a" d="M0 292h1200v228H0z"/>
  <g fill="#f2b27f" opacity=".7"><path d="M548 306h104v7H548zM566 328h74v6h-74zM534 350h128v6H534zM580 374h44v5h-44z"/></g>
  <g fill="#1f5560"><path d="M0 430q240-30 520 0t680-10v100H0z"/></g>
  <g stroke="#31563c" stroke-width="7" fill="none" stroke-linecap="round"><path d="M390 470q-8-120 14-210M420 476q4-90-10-170M448 480q10-100 30-160M790 470q10-120-12-220M760 478q-4-90 12-160"/></g>
  <g fill="#7a4b2a"><rect x="396" y="214" width="17" height="58" rx="8"/><rect x="470" y="280" width="15" height="48" rx="7"/><rect x="770" y="204" width="17" height="58" rx="8"/></g>
  <g transform="translate(600 300)"><path stroke="#4a4a4a" stroke-width="6" d="M-8 60v74M12 60v74"/><path fill="#e9eef2" d="M-46 40q10-50 60-46 34 4 44 34-34 40-76 36-20-2-28-24z"/>
  <path fill="none" stroke="#e9eef2" stroke-width="13" stroke-linecap="round" d="M-26 20q-44-44-10-82 14-16 4-34"/><circle cx="-34" cy="-100" r="14" fill="#e9eef2"/>
  <path fill="#e6a23c" d="M-46-106l-52 12 50 4z"/><circle cx="-38" cy="-103" r="2.6" fill="#222"/><path stroke="#31353f" stroke-width="5" stroke-linecap="round" d="M-26-110q22-6 36 8"/></g>
  <g fill="#8fc26b"><path d="M240 420a46 14 0 1 0 56-8l-22 10zM900 404a40 12 0 1 0 48-7l-19 9z"/></g>`;

/**
 * Draws a board with its top edge at `y` and up to 34 books standing on it. Size, colour and gaps
 * are worked out from the index and `y`, with no chance involved, so the picture is the same each
 * time yet the shelves differ.
 */
const shelf = (y: number, colours: readonly string[]) =>
  `<path fill="#8a5a34" d="M200 ${y}h800v14H200z"/>` +
  Array.from({ length: 34 }, (_, index) => {
    // From 66 to 99. On the shelf at 134 the first book is 98 high and the second 67. Shelves are
    // 118 apart and a board is 14 thick, which leaves 104, so the tallest book still fits.
    const height = 66 + ((index * 37 + y) % 34);
    // Books are 19 wide with 4 between them. The last one ends at 990, within the board that ends
    // at 1000.
    const x = 212 + index * 23;
    // Leaves out every eleventh place, from a start that depends on the shelf: 6, 17 and 28 at
    // 134, but 8, 19 and 30 at 252.
    const isGap = (index * 7 + y) % 11 === 0;
    // Steps of 3 through seven colours meet each colour once before one comes again, so neighbours
    // never match. A list whose length is a multiple of 3 would use a third of its colours on a
    // shelf.
    return isGap
      ? ''
      : `<path fill="${colours[(index * 3 + y) % colours.length]}" d="M${x} ${y - height}h19v${height}h-19z"/>`;
  }).join('');

/**
 * Has to stand above `LIBRARY`, as `shelf` does, because that text is put together while the
 * module loads.
 */
const SPINES = ['#c8553d', '#f2c14e', '#2e5266', '#e9e3d5', '#588b5b', '#7a4e7e', '#4a97a6'];
/**
 * The side boards end at 200 and begin again at 1000, exactly where the shelves start and stop.
 * The lamp's light is half transparent and comes last, so it tints what lies beneath it.
 */
const LIBRARY = `
  <path fill="#f1e4cf" d="M0 0h1200v520H0z"/><path fill="#a8743f" d="M186 20h14v420h-14zM1000 20h14v420h-14z"/>
  ${shelf(134, SPINES)}${shelf(252, SPINES)}${shelf(370, SPINES)}<path fill="#d9c19a" d="M0 440h1200v80H0z"/>
  <g><path fill="#5b3a29" d="M440 452h320v16H440zM462 468h14v52h-14zM724 468h14v52h-14z"/>
  <path fill="#fff" d="M520 448q40-26 80-4 40-22 80 4v-26q-40-24-80-2-40-22-80 2z"/><path stroke="#c9c2b4" stroke-width="3" d="M600 420v26"/>
  <path fill="#2f6f62" d="M396 300h60l14 44h-88z"/><path stroke="#2f6f62" stroke-width="7" d="M426 344v108"/><path fill="#ffe9a8" opacity=".45" d="M382 344h88l50 104H332z"/></g>`;

/**
 * The bench top is at 400, and the three groups are placed to stand on it: the flask is 150 high
 * from 250, the beaker 130 from 270, and the ball is drawn upwards from 400. A change in height
 * needs a change in `translate`.
 */
const LAB = `
  <path fill="#dfeaf0" d="M0 0h1200v520H0z"/><path fill="#fff" d="M330 40h540v210H330z"/><path fill="none" stroke="#b7c6d0" stroke-width="10" d="M330 40h540v210H330zM600 40v210"/>
  <path fill="#a9d3ea" d="M340 50h250v190H340zM610 50h250v190H610z"/><path fill="#8dbb86" d="M340 204q120-50 250-10v46H340zM610 190q130-30 250 16v34H610z"/>
  <path fill="#7c6a58" d="M0 400h1200v24H0z"/><path fill="#97836e" d="M0 424h1200v96H0z"/>
  <g transform="translate(470 250)"><path fill="#fff" opacity=".9" d="M-18 0h36v50l42 84q6 16-10 16H-50q-16 0-10-16l42-84z"/><path fill="#c7457a" d="M-38 92h76l21 42q6 16-10 16H-50q-16 0-10-16z"/><g fill="#fff" opacity=".8"><circle cx="-14" cy="112" r="7"/><circle cx="14" cy="126" r="5"/></g></g>
  <g transform="translate(610 270)"><path fill="#fff" opacity=".9" d="M-46 0h92v120q0 10-10 10h-72q-10 0-10-10z"/><path fill="#3d8f8a" d="M-46 52h92v68q0 10-10 10h-72q-10 0-10-10z"/><path stroke="#b7c6d0" stroke-width="4" d="M20 20h24M26 40h18M20 60h24M26 80h18"/></g>
  <g transform="translate(740 400)"><circle cy="-46" r="46" fill="#8a3f73"/><path fill="none" stroke="#c58bb4" stroke-width="5" d="M-30-56q30-34 60 0M-36-36q36-30 72 0M0-92v92"/></g>
  <g fill="#edc25a"><ellipse cx="352" cy="378" rx="34" ry="24"/><path d="M382 370l16 6-14 10z"/></g>`;

/**
 * The thin line joins the first five stars. Its steps are relative, so 480, 70 and then 60, 50
 * reach the star at 540, 120; a star that moves needs its steps changed as well.
 */
const NIGHT = `
  <path fill="#1c2a4a" d="M0 0h1200v520H0z"/><path fill="#2a3d66" d="M0 300q300-60 600-20t600-30v270H0z"/>
  <g fill="#fff"><circle cx="480" cy="70" r="4"/><circle cx="540" cy="120" r="3"/><circle cx="600" cy="84" r="5"/><circle cx="664" cy="112" r="3"/><circle cx="720" cy="60" r="4"/>
  <circle cx="250" cy="90" r="3"/><circle cx="330" cy="170" r="4"/><circle cx="160" cy="190" r="3"/><circle cx="900" cy="100" r="4"/><circle cx="980" cy="190" r="3"/><circle cx="1090" cy="80" r="4"/><circle cx="820" cy="180" r="3"/></g>
  <path fill="none" stroke="#fff" stroke-width="1.5" opacity=".5" d="M480 70l60 50 60-36 64 28 56-52"/><path fill="#f7e7b2" d="M400 150a44 44 0 1 0 46 60 52 52 0 0 1-46-60z"/>
  <path fill="#121c33" d="M0 450q320-130 640-70t560 70v70H0z"/>
  <g stroke="#d8dee9" stroke-width="9" stroke-linecap="round"><path d="M640 330l-36 96M640 330l36 96M640 330v100"/></g><path fill="#d8dee9" d="M576 346l126-96 22 30-126 92z"/><path fill="#8fa1bf" d="M700 244l20-14 32 44-20 14z"/>
  <g><circle cx="530" cy="336" r="17" fill="#e3b08c"/><path fill="#c8553d" d="M506 430q-2-74 24-74t26 74z"/><path stroke="#c8553d" stroke-width="11" stroke-linecap="round" d="M544 372l32-12"/></g>
  <g><circle cx="780" cy="352" r="15" fill="#8d5a3b"/><path fill="#edae49" d="M758 432q-2-64 22-64t24 64z"/><path stroke="#edae49" stroke-width="9" stroke-linecap="round" d="M788 380l24-40"/></g>`;

/**
 * The order of the list is the order of the slides. The scenes are bare markup and get their `svg`
 * element here; each begins with a path over the full area, so none shows through to the page.
 */
export const SLIDES = [HILL_AND_SCHOOL, POND, LIBRARY, LAB, NIGHT].map(
  (drawing) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}">${drawing}</svg>`,
);
