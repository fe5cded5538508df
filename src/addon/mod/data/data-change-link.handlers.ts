import { inject } from '@angular/core';
import type { CoreContentLinksHandlerAction, CoreUrlParams } from '@core/contentlinks/content-links.records';
import { CoreLinkHandlerBase } from '@core/contentlinks/link-handler-base';
import { CoreCourseProvider } from '@core/course/course.service';
import { AddonModDataProvider } from './data.service';
import { AddonModDataEntryChanges } from './entry-changes.service';

const FEATURE = 'CoreCourseModuleDelegate_AddonModData';

/** Approves an entry, or takes that back. */
export class AddonModDataApproveLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModDataApproveLinkHandler';
  override readonly featureName = FEATURE;
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|approve|disapprove)=\d+/;

  private readonly changes = inject(AddonModDataEntryChanges);
  private readonly dataProvider = inject(AddonModDataProvider);

  override async isEnabled(siteId: string, _url: string, params: CoreUrlParams): Promise<boolean> {
    const isWhole = params['d'] && (params['approve'] || params['disapprove']);
    return !!isWhole && this.dataProvider.isPluginEnabled(siteId);
  }

  getActions(_siteIds: readonly string[], _url: string, params: CoreUrlParams): CoreContentLinksHandlerAction[] {
    const approved = parseInt(params['approve'], 10) || 0;
    const entryId = approved || parseInt(params['disapprove'], 10);
    const dataId = parseInt(params['d'], 10);
    return [
      {
        question: 'core.areyousure',
        action: (siteId) => this.changes.approve(dataId, entryId, approved !== 0, siteId),
      },
    ];
  }
}

export class AddonModDataDeleteLinkHandler extends CoreLinkHandlerBase {
  readonly name = 'AddonModDataDeleteLinkHandler';
  override readonly featureName = FEATURE;
  readonly pattern = /\/mod\/data\/view\.php.*[?&](d|delete)=\d+/;

  private readonly changes = inject(AddonModDataEntryChanges);
  private readonly courseProvider = inject(CoreCourseProvider);
  private readonly dataProvider = inject(AddonModDataProvider);

  override async isEnabled(siteId: string, _url: string, params: CoreUrlParams): Promise<boolean> {
    return !!(params['d'] && params['delete']) && this.dataProvider.isPluginEnabled(siteId);
  }

  getActions(_siteIds: readonly string[], _url: string, params: CoreUrlParams): CoreContentLinksHandlerAction[] {
    return [{ question: 'addon.mod_data.confirmdeleterecord', action: (siteId) => this.delete(params, siteId) }];
  }

  private async delete(params: CoreUrlParams, siteId: string): Promise<void> {
    const id = parseInt(params['d'], 10);
    const module = await this.courseProvider.getModuleBasicInfoByInstance(id, 'data', siteId);
    const { id: coursemodule, course: courseid, name } = module;
    await this.changes.delete({ id, coursemodule, courseid, name }, parseInt(params['delete'], 10), 0, siteId);
  }
}
