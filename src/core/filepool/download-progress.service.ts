import { Injectable } from '@angular/core';
import type { CoreEventObserver } from '@core/services/events.service';

type Hear = (done?: number) => void;

interface Group {
  /** How much of each file is here, from 0 to 1. */
  readonly parts: Map<string, number>;
  readonly open: Set<string>;
}

/** How far the downloads are: each file by itself, and the files of an item together. */
@Injectable({ providedIn: 'root' })
export class CoreDownloadProgress {
  private readonly groups = new Map<string, Group>();
  private readonly groupsOf = new Map<string, Set<string>>();
  private readonly listeners = new Map<string, Set<Hear>>();

  /** `items` are those to which the file belongs. */
  begin(file: string, items: readonly string[]): void {
    const names = this.groupsOf.get(file) ?? new Set();
    this.groupsOf.set(file, names);
    for (const name of [file, ...items].filter((name) => !names.has(name))) {
      const group = this.groups.get(name) ?? { parts: new Map(), open: new Set() };
      this.groups.set(name, group);
      group.parts.set(file, 0);
      group.open.add(file);
      names.add(name);
      this.tell(name);
    }
  }

  report(file: string, done: number): void {
    for (const name of this.groupsOf.get(file) ?? []) {
      this.groups.get(name)!.parts.set(file, done);
      this.tell(name);
    }
  }

  /** Whatever the outcome. */
  end(file: string): void {
    const names = this.groupsOf.get(file) ?? [];
    this.groupsOf.delete(file);
    for (const name of names) {
      const { parts, open } = this.groups.get(name)!;
      parts.set(file, 1);
      open.delete(file);
      if (!open.size) {
        this.groups.delete(name);
      }
      this.tell(name);
    }
  }

  isGoingOn(name: string): boolean {
    return this.groups.has(name);
  }

  /** `hear` gets the part that is here, from 0 to 1, and nothing at the end. */
  follow(name: string, hear: Hear): CoreEventObserver {
    const listeners = this.listeners.get(name) ?? new Set();
    this.listeners.set(name, listeners.add(hear));
    if (this.isGoingOn(name)) {
      hear(this.measure(name));
    }
    return {
      off: () => {
        listeners.delete(hear);
        if (!listeners.size && this.listeners.get(name) === listeners) {
          this.listeners.delete(name);
        }
      },
    };
  }

  private tell(name: string): void {
    this.listeners.get(name)?.forEach((hear) => hear(this.measure(name)));
  }

  private measure(name: string): number | undefined {
    const parts = [...(this.groups.get(name)?.parts.values() ?? [])];
    return parts.length ? parts.reduce((sum, part) => sum + part, 0) / parts.length : undefined;
  }
}
