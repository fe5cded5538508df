import { Injectable, inject } from '@angular/core';
import { CoreLoggerProvider } from './logger.service';

export interface CoreInitHandler {
  readonly name: string;
  /** Higher ones run first; see `MAX_RECOMMENDED_PRIORITY`. */
  readonly priority?: number;
  /** The first page and the handlers below it wait for a blocking one. The others run after the first page shows. */
  readonly blocking?: boolean;
  load(): Promise<unknown>;
}

/** Milliseconds in which the first page loads its own content. */
const HEAD_START = 1000;

/** Runs the start-up handlers, and tells when work may begin that the first page does not need. */
@Injectable({ providedIn: 'root' })
export class CoreInitDelegate {
  /** For features. What the app itself stands on comes before them. */
  static readonly MAX_RECOMMENDED_PRIORITY = 600;

  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreInitDelegate');
  private readonly handlers: CoreInitHandler[] = [];
  private finished = false;
  private finish!: () => void;
  private readonly start = new Promise<void>((resolve) => (this.finish = resolve));
  private release!: () => void;
  /** The last one who waits to begin after the first page. */
  private queue = new Promise<void>((resolve) => (this.release = resolve));
  private show!: () => void;
  private readonly shown = new Promise<void>((resolve) => (this.show = resolve));

  registerHandler(handler: CoreInitHandler): void {
    this.handlers.push(handler);
  }

  /** Runs the handlers; called once when the app starts. */
  executeInitHandlers(): void {
    void this.run();
  }

  /** Resolves once start-up has finished: every blocking handler has run. */
  ready(): Promise<void> {
    return this.start;
  }

  isReady(): boolean {
    return this.finished;
  }

  /** Called once the first page has opened. */
  firstPageShown(headStart = HEAD_START): void {
    this.show();
    setTimeout(this.release, headStart);
  }

  /** Resolves when the first page shows, for what the user waits for. */
  whenFirstPageShows(): Promise<void> {
    return this.shown;
  }

  /** Resolves a moment later, for work that it does not need. One after the other, so that taps come between them. */
  afterFirstPage(): Promise<void> {
    this.queue = this.queue.then(() => new Promise((begin) => setTimeout(begin)));
    return this.queue;
  }

  private async run(): Promise<void> {
    const handlers = this.handlers.toSorted((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
    for (const handler of handlers.filter(({ blocking }) => blocking)) {
      await this.load(handler);
    }
    this.finished = true;
    this.finish();
    for (const handler of handlers.filter(({ blocking }) => !blocking)) {
      await this.afterFirstPage();
      void this.load(handler);
    }
  }

  /** A handler that fails does not keep the user out of the app. */
  private async load(handler: CoreInitHandler): Promise<void> {
    try {
      await handler.load();
    } catch (error) {
      this.logger.error(`The start-up handler ${handler.name} failed`, error);
    }
  }
}
