/*
 * Loads one competency by its id alone and shows it without any plan, course or user. Opening the
 * page loads first and logs the view afterwards. A pull invalidates the cached summary and loads
 * again, but logs nothing, so one visit counts once however often it is refreshed.
 */
import { Component, type OnInit, inject, input } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonCompetencySummary } from '../competency.records';
import { AddonCompetencyProvider } from '../competency.service';
import { AddonCompetencyPathComponent } from '../parts/path';

/** A competency on its own, whoever has it. */
@Component({
  selector: 'page-addon-competency-competency-summary',
  imports: [
    AddonCompetencyPathComponent,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './competency-summary.page.html',
})
export class AddonCompetencyCompetencySummaryPage implements OnInit {
  readonly competencyId = input.required<number>();

  private readonly competencyProvider = inject(AddonCompetencyProvider);

  /**
   * The loader reads the id when it is called, not while the field is set up: a required input
   * throws if it is read during construction.
   */
  protected readonly content = new CoreContent<AddonCompetencySummary | undefined>(
    () => this.competencyProvider.getCompetencySummary(this.competencyId()),
    undefined,
    'addon.competency.errorgetsummary',
  );

  async ngOnInit(): Promise<void> {
    await this.content.load();
    // A failed log is swallowed, since it must not turn into an unhandled rejection on a page that
    // has its content.
    await this.competencyProvider.logCompetencyView(this.competencyId()).catch(() => undefined);
  }

  protected refreshCompetency(refresher: CoreRefresher): Promise<void> {
    const invalidate = () => this.competencyProvider.invalidateCompetencySummary(this.competencyId());
    return this.content.refresh(refresher, invalidate);
  }
}
