import { Injectable, signal } from '@angular/core';

/** What one of the stored works is called. One that is refused once more has another name. */
interface Named {
  readonly callid?: string;
}

/** What did not reach the site and its user has seen since the start. Nobody has to tell them any more. */
@Injectable({ providedIn: 'root' })
export class CoreSeenWork {
  private readonly callids = signal<ReadonlySet<string | undefined>>(new Set());

  add(works: readonly Named[]): void {
    this.callids.update((known) => new Set([...known, ...works.map(({ callid }) => callid)]));
  }

  has({ callid }: Named): boolean {
    return this.callids().has(callid);
  }
}
