import type { LessonPlan } from './plan';
import { drawCover, drawPond } from './pictures';
import { frogSound, frogVideo } from './recordings';

/**
 * WebVTT needs its signature at the very start and an empty line before each cue, so this text
 * begins right after the backtick and is not indented like the markup below. The two cues follow
 * each other without a gap, from 0 to 2 and from 2 to 6 seconds.
 */
const SUBTITLES = `WEBVTT

00:00.000 --> 00:02.000
A common frog leaves the reeds.

00:02.000 --> 00:06.000
It hops to the deeper water.
`;

/** The longest text of the school, with all that teachers put into texts. */
export const FIELD_GUIDE: LessonPlan = {
  type: 'label',
  name: 'Field guide to our pond',
  files: [
    { filename: 'pond map & paths.svg', mimetype: 'image/svg+xml', content: drawPond() },
    { filename: 'reeds.svg', mimetype: 'image/svg+xml', content: drawCover('pond', '#bfe3e0') },
    { filename: 'croak.wav', mimetype: 'audio/wav', content: frogSound() },
    { filename: 'frog.webm', mimetype: 'video/webm', content: frogVideo() },
    { filename: 'frog.vtt', mimetype: 'text/vtt', content: SUBTITLES },
    { filename: 'checklist.txt', mimetype: 'text/plain', content: 'Jar, label, pencil, boots, net, a dry towel.\n' },
  ],
  about: `<h3>Where to look</h3>
    <p>The path starts at the <strong>north bank</strong>. Follow the blue posts, and stay on the planks when the ground
    is wet.</p>
    <p><img src="@@files@@/pond map &amp; paths.svg" width="1200" height="400" usemap="#pond" alt="Map of the pond: reeds in the west, planks along the north bank, the deep end in the east" /></p>
    <map name="pond"><area shape="rect" coords="0,0,500,400" href="#reeds" alt="Reeds" />
    <area shape="rect" coords="700,0,1200,300" href="#go" alt="Deep end" /></map>
    <h3 id="reeds">Who lives here</h3>
    <p><img class="velt_image_button_right" src="@@files@@/reeds.svg" width="140" alt="Reeds and a water lily" />
    Reeds hide more than you think. Sit down, count to a hundred, and the pond forgets that you are there. Then the frogs
    come back, the newts rise for air, and the water boatmen row on.</p>
    <ul><li>Do not lift stones that are larger than your hand.</li><li>Put back what you turned over.</li></ul>
    <table><caption>What we counted</caption>
    <thead><tr><th>Animal</th><th>March</th><th>April</th><th>May</th><th>June</th><th>Where it hides</th><th>What it eats</th></tr></thead>
    <tbody><tr><td>Common frog</td><td>14</td><td>22</td><td>9</td><td>6</td><td>between the reeds</td><td>flies, slugs and worms</td></tr>
    <tr><td>Smooth newt</td><td>2</td><td>11</td><td>17</td><td>12</td><td>under floating leaves</td><td>water fleas and tadpoles</td></tr>
    <tr><td>Great diving beetle</td><td>0</td><td>3</td><td>5</td><td>7</td><td>in the deep end</td><td>whatever it can catch</td></tr></tbody></table>
    <h3>Listen and watch</h3>
    <p><audio src="@@files@@/croak.wav"></audio></p>
    <p><video width="480" poster="@@files@@/reeds.svg"><source src="@@files@@/frog.webm" type="video/webm" />
    <track kind="subtitles" src="@@files@@/frog.vtt" srclang="en" label="English" default /></video></p>
    <h3 id="go">Before you go</h3>
    <p>Print the <a href="@@files@@/checklist.txt">checklist</a>. The angles for the depth measurement are explained in
    <a href="@@site@@/course/view.php?id=3">Right triangles</a>. Questions go to
    <a href="mailto:marta@linden-hill.example">Marta Lindqvist</a>.</p>
    <p><iframe src="@@site@@/policy" width="560" height="315" title="How we work together" allowfullscreen></iframe></p>`,
};
