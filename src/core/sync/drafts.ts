import { DestroyRef, type WritableSignal, effect, inject, untracked } from '@angular/core';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { type CoreKeptDraft, CoreStoredDrafts, DRAFT_KEPT } from './stored-drafts.service';

/** In milliseconds. Who types on keeps nobody busy. */
const PAUSE = 500;

/** For the text of a composer, whose draft is the row that would be sent now. */
interface CoreDraftFormat<Value, Draft> {
  write(value: Value): Draft;
  read(draft: Draft): Value;
}

/**
 * Keeps the value of a form on the device, so that it is there again after a reload or when the user comes back. Called
 * in the constructor of the component. Once the value is empty again nothing is kept. The same form in another page
 * follows. Whoever changes the value after the component has gone calls the answer.
 *
 * @param getId names the form among all of the account, such as "survey:5"; asked for once the component has its inputs
 * @param join makes one value of the draft and of what was typed before that was read
 */
export function keepDraft<Value, Draft = Value>(
  value: WritableSignal<Value>,
  getId: () => string,
  join: (draft: Value, typedSince: Value) => Value,
  format?: CoreDraftFormat<Value, Draft>,
): () => void {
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

  const read = async () => {
    const kept = await drafts.read(getId(), siteId);
    const draft = kept && format ? JSON.stringify(format.read(JSON.parse(kept))) : kept;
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
    await (text === empty ? drafts.delete(getId(), siteId) : drafts.save(getId(), pack(text), siteId));
    arrived = text;
  };
  const saveNow = () => void save().catch((error) => logger.error('It is not kept', error));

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
  const following = events.on<CoreKeptDraft>(DRAFT_KEPT, follow, siteId);
  const listening = new AbortController();
  document.addEventListener('visibilitychange', saveNow, listening);
  addEventListener('pagehide', saveAtEnd, listening);
  inject(DestroyRef).onDestroy(() => {
    clearTimeout(timer);
    listening.abort();
    following.off();
    saveNow();
  });
  return saveNow;
}
