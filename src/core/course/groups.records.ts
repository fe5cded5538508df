import type { Group } from '@contract/common';

/** What a group selector needs to know of an activity. */
export interface CoreGroupInfo {
  /** In the order to show. The id 0 stands for all participants. */
  readonly groups: readonly Group[];
  readonly separateGroups: boolean;
  readonly visibleGroups: boolean;
}
