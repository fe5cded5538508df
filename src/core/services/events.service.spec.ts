import { TestBed } from '@angular/core/testing';
import { CoreEventsProvider } from './events.service';

function listen(eventName: string, siteId?: string) {
  const heard = vi.fn();
  const observer = TestBed.inject(CoreEventsProvider).on(eventName, heard, siteId);
  return { heard, observer };
}

test('an event reaches the listeners of its site and those of every site', () => {
  const events = TestBed.inject(CoreEventsProvider);
  const all = listen('saved');
  const one = listen('saved', 'one');
  const two = listen('saved', 'two');
  events.setCurrentSiteId('one');

  const record = { id: 1 };
  events.trigger('saved', record);
  events.trigger('saved', { id: 2 }, 'two');

  expect(all.heard.mock.calls).toEqual([[{ id: 1, siteId: 'one' }], [{ id: 2, siteId: 'two' }]]);
  expect(one.heard.mock.calls).toEqual([[{ id: 1, siteId: 'one' }]]);
  expect(one.heard.mock.calls[0][0]).toBe(record);
  expect(two.heard.mock.calls).toEqual([[{ id: 2, siteId: 'two' }]]);
});

test('a change of the language belongs to no site', () => {
  const events = TestBed.inject(CoreEventsProvider);
  events.setCurrentSiteId('one');
  const { heard } = listen(CoreEventsProvider.LANGUAGE_CHANGED);

  events.trigger(CoreEventsProvider.LANGUAGE_CHANGED);

  expect(heard).toHaveBeenCalledWith({});
});

test('a listener that fails, leaves or comes meanwhile does not disturb the others', () => {
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  const events = TestBed.inject(CoreEventsProvider);
  const late = vi.fn();
  events.on('saved', () => {
    leaving.observer.off();
    events.on('saved', late);
    throw new Error('broken');
  });
  const leaving = listen('saved');
  const staying = listen('saved');

  events.trigger('saved');

  expect(leaving.heard).not.toHaveBeenCalled();
  expect(late).not.toHaveBeenCalled();
  expect(staying.heard).toHaveBeenCalledOnce();
  expect(errors).toHaveBeenCalledOnce();
});
