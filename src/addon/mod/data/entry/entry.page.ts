import { Component, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import type { Database } from '@contract/database';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { CoreRefresherComponent } from '@core/components/refresher';
import type { CoreCourseModuleBasicInfo } from '@core/course/course.service';
import type { CoreGroupInfo } from '@core/course/groups.records';
import { CoreGroupsProvider } from '@core/course/groups.service';
import { CoreCourseGroupSelectorComponent } from '@core/course/module/group-selector';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModDataHelperProvider } from '../data-helper.service';
import type { AddonModDataPageInfo, AddonModDataTemplateData } from '../data.records';
import { AddonModDataProvider } from '../data.service';
import { AddonModDataTemplateComponent } from '../template/template';

/** An entry by its id, or by its place in the group, from 1. */
interface Place {
  readonly entryId?: number;
  readonly page?: number;
  readonly group?: number;
}

interface Shown {
  readonly place: Place;
  readonly database: Database;
  readonly groupInfo: CoreGroupInfo;
  readonly group: number;
  /** Missing where the group has no entry. */
  readonly entryId?: number;
  readonly template?: AddonModDataTemplateData;
}

/** One entry of a database, as its site lays it out. */
@Component({
  selector: 'page-addon-mod-data-entry',
  imports: [
    AddonModDataTemplateComponent,
    CoreCommentsComponent,
    CoreCourseGroupSelectorComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './entry.page.html',
})
export class AddonModDataEntryPage implements OnInit {
  readonly module = input.required<CoreCourseModuleBasicInfo>();
  readonly courseId = input.required<number>();
  readonly entryId = input<number>();
  readonly group = input<number>();
  readonly page = input<number>();

  private readonly dataProvider = inject(AddonModDataProvider);
  private readonly groups = inject(CoreGroupsProvider);
  private readonly helper = inject(AddonModDataHelperProvider);
  private readonly screen = viewChild.required(IonContent);
  private place: Place = {};

  protected readonly content = new CoreContent<Shown | undefined>(
    () => this.read(this.place),
    undefined,
    'core.course.errorgetmodule',
  );
  protected readonly title = computed(() => this.content.value()?.database.name || this.module().name);
  protected readonly neighbours = signal<AddonModDataPageInfo>({});

  protected readonly gotoEntry = action((entryId: number) => this.show({ ...this.place, page: undefined, entryId }));
  protected readonly setGroup = action((group: number) => this.show({ group }));

  ngOnInit(): void {
    void this.show({ entryId: this.entryId(), page: this.page(), group: this.group() });
  }

  protected async refreshDatabase(refresher: CoreRefresher): Promise<void> {
    await this.content.refresh(refresher, () => this.helper.invalidateContent(this.module(), this.courseId()));
    await this.findNeighbours();
  }

  /** After a failure the user keeps the entry that was shown. */
  private async show(place: Place): Promise<void> {
    this.place = place;
    await this.content.load();
    const shown = this.content.value();
    if (shown?.place === place) {
      void this.screen().scrollToTop();
      await this.findNeighbours();
    } else {
      this.place = shown?.place ?? place;
    }
  }

  /** They may lie far down in a long list, so the entry shows before them. */
  private async findNeighbours(): Promise<void> {
    const { database, entryId, group } = this.content.value() ?? {};
    const found =
      entryId && (await this.helper.getPageInfoByEntry(database!.id, entryId, group!).catch(() => undefined));
    if (entryId === this.content.value()?.entryId) {
      this.neighbours.set(found || {});
    }
  }

  private async read(place: Place): Promise<Shown> {
    const database = await this.dataProvider.getDatabase(this.courseId(), this.module().id);
    const { canmanageentries } = await this.dataProvider.getDatabaseAccessInformation(database.id);
    const groupInfo = await this.groups.getActivityGroupInfo(database.coursemodule, canmanageentries);
    const entry = place.entryId ? await this.dataProvider.getEntry(database.id, place.entryId) : undefined;
    // A link to an entry may leave out the group.
    const wanted = place.group ?? entry?.groupid;
    const group = (groupInfo.groups.find(({ id }) => id === wanted) ?? groupInfo.groups[0])?.id ?? 0;
    const entryId = entry?.id ?? (await this.helper.getPageInfoByPage(database.id, place.page ?? 1, group));
    const template = entryId ? await this.layOut(database, entryId) : undefined;
    return { place, database, groupInfo, group, entryId, template };
  }

  private async layOut(database: Database, entryId: number): Promise<AddonModDataTemplateData> {
    const [entry, fields] = await Promise.all([
      this.dataProvider.getEntry(database.id, entryId),
      this.dataProvider.getFields(database.id),
    ]);
    return this.helper.layOut(database, fields, [entry], 'show');
  }
}
