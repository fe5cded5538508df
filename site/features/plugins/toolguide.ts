/*
 * Shows a guide to the band saw as cards with pictures and boxes to tick, and a second page for
 * faults. STEPS feeds both ends: seed stores each drawing as a file of the activity, and the steps
 * method later finds that file again by its name and sends its address. Both methods open the
 * module before they answer, and the handler lists both as offline functions. The ticks live only
 * in the page's script and are not sent back.
 */
import { openModule, recordView } from '../../course-access';
import { fileRecord, moduleContext } from '../../files';
import type { UserCall } from '../../functions/define';
import type { Module } from '../../records/courses';
import type { PluginPlan } from './plan';

/**
 * The background of every picture. It must come first in the SVG, because later shapes are painted
 * over earlier ones.
 */
const WOOD = '<path fill="#f3e6d8" d="M0 0h320v180H0z"/><path fill="#8a5a34" d="M0 140h320v40H0z"/>';
/**
 * Shared by the three steps that show the machine; each adds its own marks after it, so that they
 * lie on top.
 */
const SAW =
  '<path fill="#3d405b" d="M190 10h70v130h-70z"/><path fill="#d9e2ec" d="M120 10h90v26h-90zM130 104h120v12H130z"/><path stroke="#2b2f38" stroke-width="3" stroke-dasharray="4 2" d="M150 36v68"/>';

/**
 * The file name links a step to its stored picture, so names must differ. Titles must differ too:
 * the page tracks the cards by title and keeps the ticks under it.
 */
const STEPS = [
  {
    file: 'goggles.svg',
    title: 'Goggles on, hair up',
    text: 'Sleeves above the elbow, and nothing around your neck.',
    drawing:
      '<g fill="#d9e2ec" stroke="#2b2f38" stroke-width="8"><rect x="70" y="50" width="80" height="60" rx="26"/><rect x="170" y="50" width="80" height="60" rx="26"/><path d="M150 76q10-10 20 0"/></g>',
  },
  {
    file: 'guide.svg',
    title: 'Bring the guide down',
    text: 'One finger’s width above the wood. More blade than you need is a danger, not a help.',
    drawing: `${SAW}<path fill="#ef8354" d="M140 66h20v14h-20z"/><path stroke="#ef8354" stroke-width="6" d="M110 44v36m-9-10 9 12 9-12" fill="none"/>`,
  },
  {
    file: 'start.svg',
    title: 'Start, and wait',
    text: 'Count to three. The blade should run straight and sound the same all the time.',
    drawing: `${SAW}<circle cx="225" cy="70" r="16" fill="#66a182"/>`,
  },
  {
    file: 'push.svg',
    title: 'Push with the stick',
    text: 'Your hands stay outside the red line. The saw does the work.',
    drawing: `${SAW}<path fill="#c98f4e" d="M60 92h84v12H60z"/><path stroke="#588b5b" stroke-width="9" d="M10 60l56 36"/><path stroke="#b3261e" stroke-width="4" d="M112 84v34"/>`,
  },
];

/**
 * The page tracks these by sign, so each sign should appear once.
 */
const FAULTS = [
  { sign: 'It smells burnt', help: 'You are pushing too hard, or the blade is blunt. Stop, and show it to somebody.' },
  {
    sign: 'The cut runs away',
    help: 'Go back to the beginning of the line. Never bend the wood while the blade is in it.',
  },
  { sign: 'The blade snaps', help: 'Step back, press the red button with your knee, and wait until nothing moves.' },
];

/**
 * Makes a whole document of one drawing. Without the xmlns a browser would not show it as an image
 * file.
 */
const svg = (drawing: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="320" height="180" viewBox="0 0 320 180">${WOOD}${drawing}</svg>`;

/** How a machine is used, step by step. People read it standing in front of it, in a cellar without a network. */
export const toolguide: PluginPlan = {
  component: 'mod_toolguide',
  addon: 'toolguide',
  strings: {
    en: {
      done: '{{done}} of {{all}} steps done',
      faults: 'If something goes wrong',
    },
    es: {
      done: '{{done}} de {{all}} pasos hechos',
      faults: 'Si algo va mal',
    },
  },
  files: {
    'icon.svg':
      '<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48"><rect width="48" height="48" rx="10" fill="#c8553d"/><path fill="none" stroke="#fff" stroke-width="3" stroke-linejoin="round" d="M9 20h30v8l-4 5-4-5-4 5-4-5-4 5-4-5-4 5-2-5z"/></svg>',
    'toolguide.css': `
.toolguide-done { margin: 0 0 calc(-1 * var(--space-2)); text-align: center; }
.toolguide-step { margin: 0; padding: 0; overflow: hidden; }
.toolguide-step img { display: block; width: 100%; aspect-ratio: 16 / 9; }
.toolguide-step input { flex: none; width: 1.5rem; height: 1.5rem; accent-color: var(--accent); }
.toolguide-step.done img { opacity: 0.4; }`,
  },
  handlers: {
    guide: {
      delegate: 'CoreCourseModuleDelegate',
      displaydata: { icon: 'icon.svg', class: 'toolguide-row' },
      method: 'steps',
      styles: { url: 'toolguide.css', version: '1' },
      offlinefunctions: { steps: {}, faults: {} },
    },
  },
  methods: {
    // The script starts with an empty done, to which the boxes write true or false under the
    // step's title. countDone filters by that value, so two ticks read "2 of 4 steps done", and
    // taking one away brings it back to 1.
    steps: (call, args) => {
      const module = openModule(call, Number(args['cmid']));
      // Comes after openModule, so that a call refused there is not recorded as a view.
      recordView(call, module, 'core_plugin_get_content', args);
      return {
        templates: [
          {
            html: `
<div class="core-column">
  <p class="toolguide-done" role="status">
    {{ 'plugin.toolguide.done' | translate: { done: countDone(), all: steps.length } }}
  </p>
</div>
<div class="core-cards">
  @for (step of steps; track step.title) {
    <div class="core-card toolguide-step" [class.done]="done[step.title]">
      <img core-external-content alt="" component="mod_toolguide" [componentId]="cmid" [src]="step.picture" />
      <label class="core-row">
        <span class="core-row-text">{{ step.title }} <small>{{ step.text }}</small></span>
        <input type="checkbox" [(ngModel)]="done[step.title]" />
      </label>
    </div>
  }
</div>
<div class="core-column">
  <div class="core-group">
    <button type="button" class="core-row" (click)="openContent('plugin.toolguide.faults', 'faults', {})">
      <core-icon name="warning" />
      <span class="core-row-text">{{ 'plugin.toolguide.faults' | translate }}</span>
    </button>
  </div>
</div>`,
          },
        ],
        javascript: `
this.done = {};
this.countDone = () => this.steps.filter(({ title }) => this.done[title]).length;`,
        data: {
          cmid: module.id,
          steps: STEPS.map(({ file, title, text }) => ({ title, text, picture: findPicture(call, module, file) })),
        },
      };
    },
    // Opened by the button below the steps, whose openContent names this method; the two names
    // must stay the same.
    faults: (call, args) => {
      // The module itself is not needed here. The call stays for its check, since this method can
      // be asked for without steps having run.
      openModule(call, Number(args['cmid']));
      return {
        templates: [
          {
            html: `
<div class="core-column">
  @for (fault of faults; track fault.sign) {
    <div class="core-card"><h2>{{ fault.sign }}</h2><p>{{ fault.help }}</p></div>
  }
</div>`,
          },
        ],
        data: { faults: FAULTS },
      };
    },
  },
  // Puts the guide into the section with exactly this title. The contents become a record from
  // file name to SVG text, such as push.svg with its drawing, and findPicture depends on these
  // names.
  seed(school) {
    school.addLesson(school.findSection('The saw bench'), {
      type: 'toolguide',
      name: 'The band saw',
      about: '<p>Four steps. Keep them with you: there is no network in the cellar.</p>',
      tracking: 2,
      contents: Object.fromEntries(STEPS.map(({ file, drawing }) => [file, svg(drawing)])),
    });
  },
};

/**
 * Gives the address of one step's picture. It expects the activity to hold a file for each entry
 * of STEPS, as seed arranges.
 */
function findPicture({ site }: UserCall, { id }: Module, name: string): string {
  // The name alone would not do: another activity may have a file called start.svg, so the context
  // of this module and the area must match as well.
  const isWanted = ({ contextid, area, filename }: { contextid: number; area: string; filename: string }) =>
    contextid === moduleContext(id) && area === 'content' && filename === name;
  return fileRecord(site, site.records.files.find(isWanted)!).fileurl;
}
