import { Injectable } from '@angular/core';
import type { CoreContentLinksAction, CoreContentLinksHandler } from './content-links.records';

@Injectable({ providedIn: 'root' })
export class CoreContentLinksDelegate {
  registerHandler(handler: CoreContentLinksHandler): void {
    throw new Error(`not built ${handler}`);
  }

  /** The actions of every handler that takes the address, each with the stored sites where it applies. */
  getActionsFor(url: string, courseId?: number, username?: string): Promise<CoreContentLinksAction[]> {
    throw new Error(`not built ${url} ${courseId} ${username}`);
  }
}
