import { Component } from '@angular/core';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonMessagesContactsComponent } from '../contacts/contacts';
import { AddonMessagesDiscussionsComponent } from '../discussions/discussions';

/** The conversations and the contacts of the user, with one conversation beside them. */
@Component({
  selector: 'page-addon-messages-index',
  imports: [
    AddonMessagesContactsComponent,
    AddonMessagesDiscussionsComponent,
    CorePageHeaderComponent,
    CoreSplitViewComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
  ],
  template: `
    <core-page-header>{{ 'addon.messages.messages' | translate }}</core-page-header>
    <core-split-view>
      <core-tabs>
        <core-tab icon="chatbubbles" [title]="'addon.messages.messages' | translate">
          <ng-template><addon-messages-discussions /></ng-template>
        </core-tab>
        <core-tab icon="person" [title]="'addon.messages.contacts' | translate">
          <ng-template><addon-messages-contacts /></ng-template>
        </core-tab>
      </core-tabs>
    </core-split-view>
  `,
})
export class AddonMessagesIndexPage {}
