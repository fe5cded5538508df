import { DestroyRef, type WritableSignal, effect, inject, untracked } from '@angular/core';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTurns } from '@core/services/turns';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type CoreKeptDraft, CoreStoredDrafts, DRAFT_KEPT } from './stored-drafts.service';

/** In milliseconds. Who types on keeps nobody busy. */
const PAUSE = 500;

/** Of several texts that come back to one form at once, each is joined to the one before. */
const returns = new CoreTurns();

/** For the text of a composer, whose draft is the row that would be sent now. */
interface CoreDraftFormat<Value, Draft> {
  write(value: Value): Draft;
  read(draft: Draft): Value;
}

export interface CoreDraftKeeper<Value> {
  /** For whoever has emptied the form, which may close at once. */
  save(): void;
  /** What was sent in vain comes before what was written since, also when the form has gone meanwhile. */
  giveBack(value: Value): void;
}

/**
 * Keeps the value of a form on the device, so that it is there again after a reload or when the user comes back. Called
 * in the constructor of the component. Once the value is empty again nothing is kept. The same form in another page
 * follows.
 *
 * @param getId names the form among all of the account, such as "survey:5"; asked for once the component has its inputs
 * @param join makes one value of the draft and of what was typed before that was read
 */
export function keepDraft<Value, Draft = Value>(
  value: WritableSignal<Value>,
  getId: () => string,
  join: (draft: Value, typedSince: Value) => Value,
  format?: CoreDraftFormat<Value, Draft>,
): CoreDraftKeeper<Value> {
  const drafts = inject(CoreStoredDrafts);
  const events = inject(CoreEventsProvider);
  const siteId = inject(CoreSitesProvider).getCurrentSiteId();
  const logger = inject(CoreLoggerProvider).getInstance('CoreDraft');
  const empty = JSON.stringify(untracked(value));
  let stored = empty;
  /** What surely lies on the device. The text in `stored` may still be on its way there when the app ends. */
  let arrived = empty;
  let reading: Promise<void> | undefined;
  let isRead = false;
  let isOver = false;

  const find = async () => {
    const kept = await drafts.read(getId(), siteId);
    return kept && format ? JSON.stringify(format.read(JSON.parse(kept))) : kept;
  };
  const read = async () => {
    const draft = await find();
    // The same form in another page may have told of a newer one.
    if (draft && stored === empty) {
      stored = draft;
      arrived = draft;
      value.update((typed) => (JSON.stringify(typed) === empty ? JSON.parse(draft) : join(JSON.parse(draft), typed)));
    }
  };
  const pack = (text: string) => (format ? JSON.stringify(format.write(JSON.parse(text))) : text);
  const save = async () => {
    const text = JSON.stringify(untracked(value));
    if (!isRead || text === stored) {
      return;
    }
    stored = text;
    events.trigger(DRAFT_KEPT, { id: getId(), text } satisfies CoreKeptDraft, siteId);
    const draft = pack(text);
    await (text === empty ? drafts.delete(getId(), siteId) : drafts.save(getId(), draft, siteId));
    arrived = text;
  };
  const saveNow = () => void save().catch((error) => logger.error('It is not kept', error));
  /** Another page may hold the form by now, and has written on. */
  const followLast = async () => {
    stored = (await find()) ?? empty;
    value.set(JSON.parse(stored));
  };
  const giveBack = async (earlier: Value) => {
    await (isOver && followLast());
    value.update((later) => join(earlier, later));
    await save();
  };

  const follow = ({ id, text = empty }: CoreKeptDraft) => {
    if (reading && id === getId() && text !== stored && JSON.stringify(untracked(value)) === stored) {
      stored = text;
      value.set(JSON.parse(text));
    }
  };
  const saveAtEnd = () => {
    const text = JSON.stringify(untracked(value));
    if (text !== arrived) {
      // A draft that is still being read is not joined to itself.
      stored = text;
      drafts.saveAtEnd(getId(), text === empty ? undefined : pack(text), siteId);
    }
  };
  let timer: ReturnType<typeof setTimeout> | undefined;

  effect(() => {
    value();
    reading ??= read()
      .catch((error) => logger.error('It cannot be read', error))
      .finally(() => {
        isRead = true;
        saveNow();
      });
    timer ??= setTimeout(() => {
      timer = undefined;
      saveNow();
    }, PAUSE);
  });
  const following = events.on(DRAFT_KEPT, follow, siteId);
  const listening = new AbortController();
  document.addEventListener('visibilitychange', saveNow, listening);
  addEventListener('pagehide', saveAtEnd, listening);
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(timer);
    listening.abort();
    following.off();
    saveNow();
    isOver = true;
  });
  return {
    save: saveNow,
    giveBack: (earlier) =>
      void returns
        .take(() => giveBack(earlier), `${siteId} ${getId()}`)
        .catch((error) => logger.error('It is not kept', error)),
  };
}
