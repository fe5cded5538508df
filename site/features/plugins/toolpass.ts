/*
 * Shows two pages about the machines: on a user's profile, which ones they have learned to use and
 * since when, and in a course, who is at each one now. Both read LICENCES, whose entries stand in
 * the order of MACHINES. Nobody's turn is stored: showMachines works it out from the site's clock,
 * so calls within the same twenty minutes place people alike.
 */
import { enterCourse } from '../../course-access';
import { refuse } from '../../failure';
import { INES } from '../../seed/course-plans';
import { RAVI } from '../../seed/makers-course';
import { FINN, YARA } from '../../seed/weather-class';
import type { PluginPlan } from './plan';

/**
 * Counted in seconds, like TURN and the site's clock; what goes to the page is multiplied by 1000,
 * because the date filter takes milliseconds.
 */
const DAY = 24 * 60 * 60;
/** Somebody else has their turn after so many seconds. */
const TURN = 20 * 60;

/**
 * The position of a machine is its key in LICENCES and in the turns. Adding or moving one means
 * changing each list of licences in the same way.
 */
const MACHINES = [
  { name: 'Band saw', icon: 'cut' },
  { name: 'Pillar drill', icon: 'arrow-round-down' },
  { name: 'Belt sander', icon: 'swap' },
  { name: 'Soldering iron', icon: 'flame' },
];

/** How many days ago they learned to use each machine, in the order above; nothing where they did not yet. */
const LICENCES: Readonly<Record<number, readonly (number | undefined)[]>> = {
  [INES]: [2000, 2000, 2000, 2000],
  [RAVI]: [20, 34, undefined, 6],
  [FINN]: [undefined, 12],
  [YARA]: [9, undefined, 9],
};

/** Which machines somebody may use, and who is at them. */
export const toolpass: PluginPlan = {
  component: 'local_toolpass',
  addon: 'toolpass',
  strings: {
    en: {
      licences: 'Tool licences',
      since: 'Since {{date}}',
      notyet: 'Not yet. Ask in the cellar for half an hour with a teacher.',
      machines: 'Machines',
      free: 'Free',
      busy: '{{name}}, until {{time}}',
      look: 'Look again',
    },
    es: {
      licences: 'Permisos de máquinas',
      since: 'Desde el {{date}}',
      notyet: 'Todavía no. Pide en el taller media hora con un profesor.',
      machines: 'Máquinas',
      free: 'Libre',
      busy: '{{name}}, hasta las {{time}}',
      look: 'Mirar otra vez',
    },
  },
  handlers: {
    licences: {
      delegate: 'CoreUserDelegate',
      displaydata: { title: 'licences', icon: 'hammer', class: 'toolpass-licences' },
      method: 'showLicences',
    },
    machines: {
      delegate: 'CoreCourseOptionsDelegate',
      displaydata: { title: 'machines', icon: 'hammer', class: 'toolpass-machines' },
      method: 'showMachines',
    },
  },
  methods: {
    // Describes the user named by the userid argument, who need not be the caller.
    showLicences: ({ site }, { userid }) => {
      // An unknown id stops here with a refusal, so account is certain to exist below.
      const account = site.account(Number(userid)) ?? refuse('userdeleted', 'This user is gone.');
      // Somebody without an entry gets an empty list, and so "not yet" at every machine.
      const days = LICENCES[account.id] ?? [];
      return {
        templates: [
          {
            html: `
<div class="core-column">
  <ul class="core-group">
    @for (machine of machines; track machine.name) {
      <li class="core-row">
        <core-icon [name]="machine.since ? 'checkmark-circle' : 'lock'" />
        <span class="core-row-text">
          {{ machine.name }}
          @if (machine.since) {
            <small>{{ 'plugin.toolpass.since' | translate: { date: machine.since | coreFormatDate: 'LL' } }}</small>
          } @else {
            <small>{{ 'plugin.toolpass.notyet' | translate }}</small>
          }
        </span>
      </li>
    }
  </ul>
</div>`,
          },
        ],
        data: {
          machines: MACHINES.map(({ name }, index) => {
            // Undefined both for a gap and beyond the end of a short list.
            const ago = days[index];
            // Undefined passes through and the page shows a lock. Otherwise the days are taken off
            // the present time: 20 days are 1,728,000 seconds. Days count from 1, since 0 would
            // also read as no licence.
            return { name, since: ago && 1000 * (site.now() - ago * DAY) };
          }),
        },
      };
    },
    showMachines: (call, { courseid }) => {
      // Must come first, so that names are only gathered for callers who may enter the course.
      enterCourse(call, Number(courseid));
      const { site } = call;
      // The number of whole turns up to now. At 3000 seconds it is 2, and the turn ends at 3 ×
      // 1200 = 3600 seconds, which the page gets as 3,600,000 milliseconds.
      const turn = Math.floor(site.now() / TURN);
      return {
        templates: [
          {
            html: `
<div class="core-column">
  <ul class="core-group">
    @for (machine of machines; track machine.name) {
      <li class="core-row">
        <core-icon [name]="machine.icon" />
        <span class="core-row-text">
          {{ machine.name }}
          @if (machine.user) {
            <small>{{ 'plugin.toolpass.busy' | translate: { name: machine.user, time: until | coreFormatDate: 'LT' } }}</small>
          }
        </span>
        @if (!machine.user) {
          <span class="core-badge success">{{ 'plugin.toolpass.free' | translate }}</span>
        }
      </li>
    }
  </ul>
  <div class="core-actions">
    <ion-button fill="outline" [disabled]="refreshContent.running()" (click)="refreshContent()">
      {{ 'plugin.toolpass.look' | translate }}
    </ion-button>
  </div>
</div>`,
          },
        ],
        data: {
          until: 1000 * (turn + 1) * TURN,
          machines: MACHINES.map((machine, index) => {
            // Each turn everybody moves on by one machine, and those who may not use it have a break.
            const userid = [RAVI, FINN, YARA].at((turn + index) % MACHINES.length);
            // Three people share four machines, so one position has nobody and at gives undefined.
            // With turn 2, Yara is at the band saw and may use it; the drill has nobody; Ravi at
            // the sander and Finn at the iron have no licence there, so both machines are free.
            const isAllowed = userid !== undefined && LICENCES[userid][index] !== undefined;
            return { ...machine, user: isAllowed ? site.personOf(site.account(userid)!).fullname : undefined };
          }),
        },
      };
    },
  },
};
