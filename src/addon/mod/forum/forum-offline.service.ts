import { Injectable } from '@angular/core';
import { CoreOfflineStore } from '@core/sync/offline-store';
import type { AddonModForumOfflineDiscussion, AddonModForumOfflineReply } from './forum.records';
import { DISCUSSIONS_TABLE, REPLIES_TABLE } from './forum.tables';

@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineDiscussions extends CoreOfflineStore<AddonModForumOfflineDiscussion> {
  constructor() {
    super(DISCUSSIONS_TABLE);
  }
}

@Injectable({ providedIn: 'root' })
export class AddonModForumOfflineReplies extends CoreOfflineStore<AddonModForumOfflineReply> {
  constructor() {
    super(REPLIES_TABLE);
  }
}
