import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreMoreRowsComponent, FIRST_ROWS } from '@core/components/more-rows';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { scrollIntoSight } from '@core/services/scroll-into-sight';
import { IonButton } from '@ionic/angular/ion-button';
import type { CoreCourseSectionRecord } from '../course.records';
import { CoreCourseFormatDelegate } from '../format-delegate.service';
import { CoreCourseModuleComponent } from '../module/module';
import { CoreCourseSectionDownloadComponent } from './section-download';

/** Id of the entry that stands for all sections. No section has it. */
const ALL_SECTIONS_ID = -1;

/** The contents of a course, as its format draws them. */
@Component({
  selector: 'core-course-format',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCourseModuleComponent,
    CoreCourseSectionDownloadComponent,
    CoreDynamicComponent,
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreMoreRowsComponent,
    CoreProgressBarComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './format.html',
  styleUrl: './format.scss',
})
export class CoreCourseFormatComponent {
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<readonly CoreCourseSectionRecord[]>();
  readonly downloadEnabled = input(false);
  /** The section to show first: by id, else by number, else the one with this module. */
  readonly initialSectionId = input<number | null>();
  readonly initialSectionNumber = input<number>();
  readonly moduleId = input<number>();
  /** The user has ticked an activity, or taken its mark away. */
  readonly completionChanged = output<void>();

  private readonly delegate = inject(CoreCourseFormatDelegate);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly dynamicComponent = viewChild(CoreDynamicComponent);
  private isModuleShown = false;

  /** All but the first follow in frames of their own. */
  protected readonly rows = signal(FIRST_ROWS);
  /** The component of the format cannot show the course, such as one of a plug-in without a network. */
  private readonly isFormatBroken = signal(false);
  protected readonly components = computed(() =>
    this.isFormatBroken() ? {} : this.delegate.getComponents(this.course()),
  );
  /** What a component that replaces a block gets. */
  protected readonly data = computed(() => ({
    course: this.course(),
    sections: this.sections(),
    selectedSection: this.selectedSection(),
    downloadEnabled: this.downloadEnabled(),
    initialSectionId: this.initialSectionId(),
    initialSectionNumber: this.initialSectionNumber(),
    moduleId: this.moduleId(),
    completionChanged: () => this.completionChanged.emit(),
    failed: () => this.isFormatBroken.set(true),
  }));
  protected readonly hasProgress = computed(() => (this.course().progress ?? -1) >= 0);
  protected readonly displaySectionSelector = computed(
    () => this.sections().length > 0 && this.delegate.displaySectionSelector(this.course()),
  );
  /** With an entry for all of them, when the format can show them at once. */
  protected readonly choices = computed(() =>
    this.delegate.canViewAllSections(this.course()) && this.sections().length > 1
      ? [this.makeAllSections(), ...this.sections()]
      : this.sections(),
  );
  private readonly selectedId = linkedSignal<readonly CoreCourseSectionRecord[], number | undefined>({
    source: this.choices,
    computation: (choices, previous) =>
      choices.some(({ id }) => id === previous?.value) ? previous?.value : this.findFirst(choices),
  });
  protected readonly selectedSection = computed(() => this.choices().find(({ id }) => id === this.selectedId()));
  protected readonly showsAll = computed(() => this.selectedId() === ALL_SECTIONS_ID);
  protected readonly shown = computed(() => this.limitRows(this.findShown()));
  protected readonly previousSection = computed(() => this.findNeighbour(-1));
  protected readonly nextSection = computed(() => this.findNeighbour(1));

  constructor() {
    afterRenderEffect(() => {
      this.shown();
      if (this.moduleId() && !this.isModuleShown) {
        this.scrollToModule();
      }
    });
  }

  /** For a format whose own component reads what it shows. */
  async refreshContent(): Promise<void> {
    this.isFormatBroken.set(false);
    const instance = this.dynamicComponent()?.instance() as { refreshContent?(): Promise<void> } | undefined;
    await instance?.refreshContent?.();
  }

  readonly showSectionSelector = action(async () => {
    const params = { sections: this.choices(), selected: this.selectedSection() };
    const section: CoreCourseSectionRecord | undefined = await this.navigation.openModal(
      'CoreCourseSectionSelectorPage',
      params,
    );
    if (section) {
      this.sectionChanged(section);
    }
  });

  protected sectionChanged({ id }: CoreCourseSectionRecord): void {
    this.rows.set(FIRST_ROWS);
    this.selectedId.set(id);
    this.element.nativeElement.scrollIntoView();
  }

  protected nameOf({ formattedName, name }: CoreCourseSectionRecord): string {
    return formattedName ?? name;
  }

  private makeAllSections(): CoreCourseSectionRecord {
    const name = this.lang.instant('core.course.allsections');
    const modules = this.sections().flatMap((section) => section.modules ?? []);
    const summary = this.sections()
      .map((section) => section.summary)
      .join('');
    return { id: ALL_SECTIONS_ID, section: ALL_SECTIONS_ID, name, summary, visible: 1, modules };
  }

  private findFirst(choices: readonly CoreCourseSectionRecord[]): number | undefined {
    const sections = this.sections();
    const wanted =
      sections.find(({ id }) => id === this.initialSectionId()) ??
      sections.find(({ section }) => section === this.initialSectionNumber()) ??
      sections.find(({ modules = [] }) => modules.some(({ id }) => id === this.moduleId())) ??
      this.delegate.getCurrentSection(this.course(), sections) ??
      choices.at(0);
    return wanted?.id;
  }

  private findShown(): readonly CoreCourseSectionRecord[] {
    const selected = this.selectedSection();
    const wanted = this.showsAll() ? this.sections() : selected ? [selected] : [];
    return wanted.filter(({ hasContent }) => hasContent);
  }

  private limitRows(sections: readonly CoreCourseSectionRecord[]) {
    let left = this.rows();
    const parts = [];
    for (const section of sections) {
      const modules = (section.modules ?? []).filter(({ visibleoncoursepage }) => visibleoncoursepage !== 0);
      parts.push({ section, modules: modules.slice(0, left) });
      left -= modules.length;
      if (left < 0) {
        return { parts, isCut: true };
      }
    }
    return { parts, isCut: false };
  }

  /** The nearest section in that direction that the user can enter. */
  private findNeighbour(step: 1 | -1): CoreCourseSectionRecord | undefined {
    const sections = this.sections();
    const index = sections.findIndex(({ id }) => id === this.selectedId());
    const isOpen = ({ hasContent, visible, uservisible }: CoreCourseSectionRecord) =>
      hasContent && visible !== 0 && uservisible !== false;
    if (index < 0) {
      return undefined;
    }
    return step > 0 ? sections.slice(index + 1).find(isOpen) : sections.slice(0, index).findLast(isOpen);
  }

  /** Its section may be longer than what is drawn so far. */
  private scrollToModule(): void {
    const row = this.element.nativeElement.querySelector(`#core-course-module-${this.moduleId()}`);
    if (row) {
      this.isModuleShown = true;
      scrollIntoSight(row, this.element.nativeElement);
    } else if (this.shown().isCut) {
      this.rows.set(Infinity);
    }
  }
}
