/*
 * Turns the name in `action` into a button and a site address for one database entry. Both are
 * computed from the inputs and follow them when they change. Pressing runs the `act` of the
 * button, which passes the ids of the entry to AddonModDataEntryChanges; deletion asks for
 * confirmation first. A name that the map lacks gives no button.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { Database } from '@contract/database';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import type { AddonModDataEntry, AddonModDataMode } from '../data.records';
import { AddonModDataEntryChanges } from '../entry-changes.service';

interface ActionButton {
  readonly label: string;
  readonly icon: string;
  /** Missing: it leads to a page of the site. */
  readonly act?: () => unknown;
}

/** What an entry offers in a template, or tells of itself. */
@Component({
  selector: 'addon-mod-data-action',
  imports: [
    CoreCommentsComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './action.html',
  styleUrl: './action.scss',
})
export class AddonModDataActionComponent {
  readonly action = input.required<string>();
  readonly entry = input.required<AddonModDataEntry>();
  readonly mode = input.required<AddonModDataMode>();
  readonly database = input.required<Database>();

  private readonly changes = inject(AddonModDataEntryChanges);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  /**
   * Taken once at creation, so a site must be current by then, and the addresses keep pointing to
   * it.
   */
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;

  /** The page of the site that shows the entry, or its form. */
  protected readonly url = computed(() => {
    // Every action but 'edit' leads to the view page: entry 7 of database 3 gives view.php with
    // d=3 and rid=7.
    const page = this.action() === 'edit' ? 'edit' : 'view';
    return `${this.site.getURL()}/mod/data/${page}.php?d=${this.entry().dataid}&rid=${this.entry().id}`;
  });

  protected readonly approve = action((isApproved: boolean) =>
    this.changes.approve(this.entry().dataid, this.entry().id, isApproved),
  );
  protected readonly undoDelete = action(() => this.changes.restore(this.entry().dataid, this.entry().id));
  protected readonly delete = action(async () => {
    // Without the user's consent nothing is changed. Unlike approving and restoring, deleting
    // hands over the database and the whole entry, not just their ids.
    if (await this.domUtils.confirmLoss('addon.mod_data.confirmdeleterecord', 'core.delete')) {
      await this.changes.delete(this.database(), this.entry().id, this.entry());
    }
  });

  /**
   * The functions look up the actions when pressed. Approving and disapproving share one action
   * and differ in its argument.
   */
  private readonly buttons = new Map<string, ActionButton>([
    ['more', { label: 'addon.mod_data.more', icon: 'document' }],
    ['edit', { label: 'core.edit', icon: 'create' }],
    ['delete', { label: 'core.delete', icon: 'trash', act: () => this.delete() }],
    ['restore', { label: 'core.restore', icon: 'undo', act: () => this.undoDelete() }],
    ['approve', { label: 'addon.mod_data.approve', icon: 'thumbs-up', act: () => this.approve(true) }],
    ['disapprove', { label: 'addon.mod_data.disapprove', icon: 'thumbs-down', act: () => this.approve(false) }],
  ]);
  protected readonly button = computed(() => {
    // An entry already marked as deleted offers its way back in the place of the delete button.
    // Other actions keep their own button whatever the state of the entry.
    const isRestored = this.action() === 'delete' && this.entry().deleted;
    return this.buttons.get(isRestored ? 'restore' : this.action());
  });
}
