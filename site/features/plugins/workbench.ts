/*
 * Draws a course as a row of benches, each with its summary, the gear to put on and its
 * activities. The server adds only the gear; the template takes the sections, the course and the
 * completion handler from the page in which it runs. Gear and sections meet by section number.
 */
import { enterCourse } from '../../course-access';
import type { PluginPlan } from './plan';

/** What one wears at each bench, by the number of its section. */
const GEAR = [[], ['Goggles', 'Ear muffs'], ['Apron'], []];

/** A course as a cellar: each section is a bench. */
export const workbench: PluginPlan = {
  component: 'format_workbench',
  addon: 'workbench',
  strings: {
    en: { wear: 'Put on first:', empty: 'Nothing on this bench yet.' },
    es: { wear: 'Ponte antes:', empty: 'Todavía no hay nada en este banco.' },
  },
  files: {
    'workbench.css': `
.workbench-about { display: block; margin-bottom: var(--space-3); }
.workbench-gear { display: flex; flex-wrap: wrap; gap: var(--space-2); align-items: center; margin: 0 0 var(--space-3); }
.workbench-bench { border-top: 6px solid #b98a5a; }`,
  },
  handlers: {
    format: {
      delegate: 'CoreCourseFormatDelegate',
      method: 'showBenches',
      styles: { url: 'workbench.css', version: '1' },
    },
  },
  methods: {
    // Looks up gear by section.section, the number, and not by section.id, which serves only for
    // tracking. Section 1 gets goggles and ear muffs. An empty list and a number beyond the end of
    // GEAR both leave the line out, thanks to the question mark before length.
    showBenches: (call, { courseid }) => {
      // Called for its check alone: a caller who may not enter the course gets no page.
      enterCourse(call, Number(courseid));
      return {
        templates: [
          {
            html: `
<div class="core-column">
  @for (section of sections; track section.id) {
    <h2 class="core-heading">{{ section.formattedName }}</h2>
    <core-format-text class="workbench-about" [text]="section.summary" />
    @if (gear[section.section]?.length) {
      <p class="workbench-gear">
        {{ 'plugin.workbench.wear' | translate }}
        @for (thing of gear[section.section]; track thing) { <span class="core-badge">{{ thing }}</span> }
      </p>
    }
    <div class="core-group workbench-bench">
      @for (module of section.modules; track module.id) {
        <core-course-module
          [module]="module"
          [courseId]="course.id"
          [downloadEnabled]="downloadEnabled"
          (completionChanged)="completionChanged()"
        />
      } @empty {
        <p class="core-row">{{ 'plugin.workbench.empty' | translate }}</p>
      }
    </div>
  }
</div>`,
          },
        ],
        data: { gear: GEAR },
      };
    },
  },
  // Adds the rules as an ordinary page to the section with exactly this title.
  seed(school) {
    school.addLesson(school.findSection('By the door'), {
      type: 'page',
      name: 'Rules of the cellar',
      tracking: 1,
      text: `<ol><li>Nobody works alone.</li><li>Whoever is at a machine is not spoken to.</li>
        <li>What you cannot use, you do not start. Ask, half an hour is enough for most of them.</li>
        <li>The last one sweeps.</li></ol>`,
    });
  },
};
