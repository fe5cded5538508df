/*
 * Drives the three drag questions through their rendered components and checks the inputs that
 * hold the answers. Before each test the app is started and pictures get a set size with a scale
 * that tests can change. show renders a question and fills the shared view and element, so it has
 * to run before the helpers that search in them. Helpers that send events also tick, so that the
 * DOM is up to date when a test looks at it.
 */
import type { Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import type { DragIntoTextQuestion, DragOntoImageQuestion, Question } from '@contract/questions';
import { showPictures } from '@testing/pictures';
import { startApp } from '@testing/start-app';
import { AddonQtypeDdImageOrTextComponent } from '../ddimageortext/ddimageortext';
import { AddonQtypeDdMarkerComponent } from '../ddmarker/ddmarker';
import { dragMarkerType } from '../ddmarker/ddmarker.handler';
import { AddonQtypeDdwtosComponent } from '../ddwtos/ddwtos';
import { dragIntoTextType } from '../ddwtos/ddwtos.handler';

const COMMON = { slot: 1, preferredBehaviour: 'deferredfeedback', page: 0, status: '', readableMark: '' };
const OPEN = {
  ...COMMON,
  readOnly: false,
  seqCheck: { name: 's', value: '1' },
  behaviourButtons: [],
  text: '<p>?</p>',
};
/** In its own pixels, and as the screen shows it. */
const PICTURE = { width: 400, height: 200 };

/**
 * The value starts empty, so answers have to come from restore or from the user.
 */
const drop = (name: string, group: number, more = '') =>
  `<span class="drop" data-name="${name}" data-value="" data-group="${group}" ${more}></span>`;
const drag = (value: number, label: string, group = 1, copies = 1) =>
  `<span class="drag" data-value="${value}" data-group="${group}" data-copies="${copies}">${label}</span>`;

/**
 * Value 1 occurs in both groups: in a and b it means frogs, in c and d water. Water has 0 copies,
 * which is read as Infinity, so it can lie in c and d at once.
 */
const GAPS: DragIntoTextQuestion = {
  ...OPEN,
  type: 'ddwtos',
  text: `<p>${drop('a', 1)} and ${drop('b', 1)} in ${drop('c', 2)} and ${drop('d', 2)}</p>`,
  answers: drag(1, 'frogs') + drag(2, '<b>newts</b>') + drag(1, 'water', 2, 0),
};
/**
 * Frog already has a place and Reed has none, so marker(0) is Frog at first.
 */
const MARKERS: DragOntoImageQuestion = {
  ...OPEN,
  type: 'ddmarker',
  ddArea:
    '<img src="pond.png" alt="">' +
    '<span class="drag" data-name="m" data-value="" data-group="1" data-copies="2">Reed</span>' +
    '<span class="drag" data-name="n" data-value="10,20" data-group="1" data-copies="1">Frog</span>',
};

let view: ComponentFixture<unknown>;
let element: HTMLElement;
/**
 * Read through a function, so a test can change it while the picture is shown.
 */
let scale: number;

beforeEach(async () => {
  await startApp([]);
  scale = 1;
  showPictures(PICTURE.width, PICTURE.height, () => scale);
});

// One test replaces a getter on the image prototype, which would otherwise leak into the tests
// after it.
afterEach(() => vi.restoreAllMocks());

async function show(type: Type<unknown>, question: Question, text = ''): Promise<void> {
  view = TestBed.createComponent(type);
  element = view.nativeElement;
  view.componentRef.setInput('question', question);
  // Ticks on each try, since the question may need more than one pass to appear. The text lets a
  // test wait for a note.
  const isShown = () => {
    TestBed.tick();
    expect(element.textContent).toContain(text);
    expect(element.querySelector('.drop button, .addon-qtype-picture-frame .addon-qtype-picture-layer')).toBeTruthy();
  };
  await vi.waitFor(isShown);
}

/** As the page reads them from its form. */
const answers = () =>
  Object.fromEntries([...element.querySelectorAll('input')].map(({ name, value }) => [name, value]));

/**
 * A click that is passed in replaces the default as a whole, so it has to name its own detail.
 */
function press(button: Element | null | undefined, click: MouseEventInit = { detail: 1 }): void {
  button!.dispatchEvent(new MouseEvent('click', { bubbles: true, ...click }));
  TestBed.tick();
}

function choose(label: string): void {
  const items = [...element.querySelectorAll<HTMLElement>('.drags button')];
  items.find(({ textContent }) => textContent.includes(label))!.click();
  TestBed.tick();
}

const gap = (name: string) => element.querySelector(`.drop[data-name="${name}"] button`);
const surface = () => element.querySelector('.addon-qtype-picture-surface');
/**
 * Counts the markers on the picture, not those to choose from, in the order in which they were
 * placed.
 */
const marker = (index: number) =>
  element.querySelectorAll<HTMLElement>('.addon-qtype-picture-frame .addon-qtype-drag')[index];

function key(target: Element, name: string, shiftKey = false): void {
  target.dispatchEvent(new KeyboardEvent('keydown', { key: name, shiftKey, bubbles: true }));
  TestBed.tick();
}

test('the fields hold the new answer when the question tells of a change', async () => {
  const read = vi.fn();
  await show(AddonQtypeDdwtosComponent, GAPS);
  // The answers are read inside the listener, so a field that is written only after the event
  // would show its old value.
  element.addEventListener('change', () => read(answers()));
  choose('frogs');
  press(gap('a'));
  expect(read).toHaveBeenCalledExactlyOnceWith({ a: '1', b: '', c: '', d: '' });
});

test('items are tapped into gaps of their group, moved, exchanged and taken back', async () => {
  const changed = vi.fn();
  await show(AddonQtypeDdwtosComponent, GAPS);
  element.addEventListener('change', changed);
  choose('frogs');
  // Frogs are of group 1 and c takes group 2, so nothing is placed. They stay held, and the next
  // tap puts them into a.
  press(gap('c'));
  expect(answers()).toEqual({ a: '', b: '', c: '', d: '' });
  press(gap('a'));
  expect(answers()).toMatchObject({ a: '1' });
  // The refused tap on c changed no field and so told of nothing.
  expect(changed).toHaveBeenCalledTimes(1);

  choose('water');
  press(gap('c'));
  choose('water');
  press(gap('d'));
  expect(answers()).toEqual({ a: '1', b: '', c: '1', d: '1' });

  // The tap on a takes the frogs up and the one on b moves them there. Newts then push them out,
  // which leaves a empty.
  press(gap('a'));
  press(gap('b'));
  choose('newts');
  press(gap('b'));
  expect(answers()).toMatchObject({ a: '', b: '2' });
  // The one that had to go can be chosen again.
  choose('frogs');
  press(gap('a'));
  expect(answers()).toMatchObject({ a: '1', b: '2' });

  // The first tap takes the frogs up, the second puts them back among the items.
  press(gap('a'));
  press(gap('a'));
  // Newts are taken up from b, and choosing them in the list while they are held puts them back
  // there.
  press(gap('b'));
  choose('newts');
  // Empties c alone; the water in d stays.
  key(gap('c')!, 'Delete');
  expect(answers()).toEqual({ a: '', b: '', c: '', d: '1' });
});

test('markers stand on their spot at every size, several times, and move with the arrow keys', async () => {
  scale = 2;
  await show(AddonQtypeDdMarkerComponent, MARKERS);
  // 10 of 400 pixels are 2.5%, 20 of 200 are 10%, whatever the scale.
  expect(marker(0).style).toMatchObject({ left: '2.5%', top: '10%' });
  choose('Reed');
  // At twice the size, 400,100 on the screen is 200,50 in the picture.
  press(surface(), { detail: 1, clientX: 400, clientY: 100 });
  expect(answers()).toEqual({ m: '200,50', n: '10,20' });

  // The phone was turned.
  scale = 0.5;
  choose('Reed');
  // At half the size, 200,50 on the screen is 400,100 in the picture.
  press(surface(), { detail: 1, clientX: 200, clientY: 50 });
  expect(answers()).toEqual({ m: '200,50;400,100', n: '10,20' });
  // Both copies of Reed lie on the picture, so there is none left to take up.
  choose('Reed');
  expect(surface()).toBeNull();

  // This marker is at the right edge, 400, so the step to 410 is held back and x stays as it is.
  key(marker(2), 'ArrowRight');
  // From 200,50 one large step up gives 200,40, and the small step to the left gives 199,40.
  key(marker(1), 'ArrowUp');
  key(marker(1), 'ArrowLeft', true);
  // Frog goes last, because removing the first marker shifts the index of the others.
  key(marker(0), 'Delete');
  expect(answers()).toEqual({ m: '199,40;400,100', n: '' });
  // Who has neither finger nor mouse begins in the middle.
  choose('Frog');
  press(surface(), { detail: 0 });
  expect(answers()).toMatchObject({ n: '200,100' });
});

// Each row ends with the expected progress: with d empty three of four gaps are filled, which is
// incomplete, while a single placed marker is enough for complete.
test.each([
  [dragIntoTextType, AddonQtypeDdwtosComponent, GAPS, { a: '2', b: '1', c: '1', d: '' }, 'incomplete'],
  [dragIntoTextType, AddonQtypeDdwtosComponent, GAPS, { a: '2', b: '1', c: '1', d: '1' }, 'complete'],
  [dragMarkerType, AddonQtypeDdMarkerComponent, MARKERS, { m: '5,5;7,9', n: '' }, 'complete'],
  [dragMarkerType, AddonQtypeDdMarkerComponent, MARKERS, { m: '', n: '' }, 'todo'],
] as const)('kept answers come back: %#', async (handler, type, question, kept, progress) => {
  // restore writes the answers into the markup, and the component has to read the same ones back
  // from it.
  await show(type, handler.restore!(question as never, kept));
  expect(answers()).toEqual(kept);
  expect(handler.getProgress!(question as never, kept)).toBe(progress);
});

describe('a question that does not fit together says so and keeps the answers', () => {
  // The name comes from x, so place(900, '1') has the field p900.
  const place = (x: number, value: string, group = 1) =>
    `<span class="drop" data-name="p${x}" data-value="${value}" data-group="${group}" data-x="${x}" data-y="5"></span>`;

  // 900 lies beyond the width of 400, leaf is of group 2 where no place is, and 7 is the value of
  // no item.
  test.each([
    ['a place outside the picture', place(900, '1') + drag(1, 'bud'), 'erroroutsidepicture', { p900: '1' }],
    ['an item without a place', place(10, '1') + drag(1, 'bud') + drag(1, 'leaf', 2), 'errordragitems', { p10: '1' }],
    ['an answer that is no item', place(10, '7') + drag(1, 'bud'), 'errordragitems', { p10: '7' }],
  ])('%s', async (_, area, note, kept) => {
    const question: DragOntoImageQuestion = { ...OPEN, type: 'ddimageortext', ddArea: `<img src="a.png">${area}` };
    await show(AddonQtypeDdImageOrTextComponent, question, note);
    // The stored value stays in its field even if nothing can be shown for it, so it is not lost
    // by opening the question.
    expect(answers()).toEqual(kept);
  });

  test('a picture that comes only later', async () => {
    // An image that has not loaded reports a natural width of 0.
    const width = vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockReturnValue(0);
    await show(AddonQtypeDdMarkerComponent, MARKERS);
    // A picture that is still on its way is no error yet; the note waits for the error event.
    expect(element.textContent).not.toContain('errorpicture');
    const picture = element.querySelector('img')!;
    picture.dispatchEvent(new Event('error'));
    TestBed.tick();
    expect(element.textContent).toContain('errorpicture');
    expect(answers()).toEqual({ m: '', n: '10,20' });
    // The width has to be there before load is sent, as the markers are positioned by it.
    width.mockReturnValue(PICTURE.width);
    picture.dispatchEvent(new Event('load'));
    TestBed.tick();
    expect(element.textContent).not.toContain('errorpicture');
    expect(marker(0).style).toMatchObject({ left: '2.5%', top: '10%' });
  });

  test('nothing to drag', async () => {
    const aborted = vi.fn();
    // Created without show, so that the listener is in place before the first tick starts the
    // component.
    const without = TestBed.createComponent(AddonQtypeDdwtosComponent);
    without.componentInstance.onAbort.subscribe(aborted);
    without.componentRef.setInput('question', { ...GAPS, answers: '' });
    TestBed.tick();
    expect(aborted).toHaveBeenCalled();
  });
});
