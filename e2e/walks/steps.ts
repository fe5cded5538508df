/*
 * Uses an editor like a person who acts at random, through WebDriver commands sent by an engine.
 * Writer picks a step by its share, carries it out and returns its name with the letters and the
 * selection that may result. These expectations are worked out from the state before the step, so
 * a caller begins with begin, and after every step reads the page and hands the new state to
 * follow. Randomness comes from the function passed in, so the same numbers lead to the same
 * choices.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { Engine } from '../engines/user';
import { type State, findButton, findPoint, readState, undo } from './page';

/**
 * The code points by which WebDriver knows keys without a character. Keys that are not listed are
 * sent as they are.
 */
const KEYS: Readonly<Record<string, string>> = {
  Backspace: '\uE003',
  Enter: '\uE007',
  Shift: '\uE008',
  Control: '\uE009',
  End: '\uE010',
  Home: '\uE011',
  Left: '\uE012',
  Up: '\uE013',
  Right: '\uE014',
  Down: '\uE015',
  Delete: '\uE017',
};
/**
 * Left and Right stand here twice, so each of them is picked two times in eight and each other key
 * once.
 */
const MOVES = ['Left', 'Right', 'Up', 'Down', 'Home', 'End', 'Left', 'Right'];
const BUTTONS = [
  ...['Bold', 'Italic', 'Underline', 'Strikethrough', 'Normal text', 'Heading 1', 'Heading 2', 'Heading 3'],
  ...['Bullet list', 'Numbered list', 'Bullet list', 'Numbered list', 'Clear formatting'],
];
/** What phones say in place of the name of a key. */
const UNNAMED = { key: 'Unidentified', windowsVirtualKeyCode: 229 };
/** In milliseconds. Nobody taps a key sooner after the caret has moved. */
const TAP = 60;

/** What a step may lead to. Without a selection, it can be anywhere. */
export interface Expected {
  /**
   * Any one of these will do. Several are given where the result depends on what lies beside the
   * caret.
   */
  readonly letters: readonly string[];
  readonly from?: number;
  readonly to?: number;
}

type Step = readonly [name: string, expected: Expected];

/** Somebody who writes at random. */
export class Writer {
  /**
   * Set by begin. A step taken before that would find no state to start from.
   */
  state!: State;
  /** All letters that ever stood there. */
  private readonly seen = new Set<string>();
  /**
   * Undefined until something was copied or cut, which keeps a paste from coming first.
   */
  private copied?: string;
  private written = 0;
  private last = '';
  /** How many of a hundred steps are such a step. */
  private readonly steps: readonly (readonly [share: number, step: () => Promise<Step>])[] = [
    [6, () => this.click()],
    [7, () => this.drag()],
    [17, () => this.write()],
    [12, () => this.delete()],
    [8, () => this.breakLine()],
    [10, () => this.move()],
    [12, () => this.select()],
    [12, () => this.format()],
    [9, () => this.copyOrPaste()],
    [4, () => this.undoOrRedo()],
    [3, () => this.compose()],
  ];

  constructor(
    private readonly engine: Engine,
    private readonly random: () => number,
    /** Composes all letters, and has no keys with a name. */
    private readonly isPhone: boolean,
  ) {}

  async begin(): Promise<void> {
    await this.point(this.random());
    this.follow(await this.read());
  }

  read(): Promise<State> {
    return this.run(readState);
  }

  async step(): Promise<Step> {
    // Takes off one share after another until the rest is negative. From 40 it goes to 34, 27, 10
    // and -2, which picks delete. The shares add up to 100 and must go on doing so, or the search
    // could end without a step.
    let left = this.random() * 100;
    const step = this.steps.find(([share]) => (left -= share) < 0)![1];
    // A negative place means that there is no selection, so a click has to set the caret before
    // anything else makes sense.
    const taken = await (this.state.from < 0 ? this.click() : step());
    this.last = taken[0];
    return taken;
  }

  /** Takes over what there is after a step. */
  follow(state: State): void {
    // An undo may go back to any of these, so a state that is left out here would later be taken
    // for an error.
    this.seen.add(state.letters);
    this.state = state;
  }

  /** Firefox selects cells apart from each other. */
  async joinSelection(): Promise<void> {
    if (this.state.isParted) {
      await this.press('Left');
      this.follow(await this.read());
    }
  }

  async undoAll(): Promise<void> {
    // Stops after three calls in a row that report nothing, or after 400 in all. A single one is
    // not trusted to be the end.
    for (let tries = 0, left = 0; tries < 400 && left < 3; tries++) {
      left = (await this.run(undo, false)) ? 0 : left + 1;
    }
  }

  /**
   * Sends the source text of the function, which then runs in the page. It can use nothing from
   * around it, and its arguments have to survive as JSON.
   */
  run<Args extends unknown[], Result>(work: (...args: Args) => Result, ...args: Args): Promise<Result> {
    // The name is what the compiler puts around functions.
    const script = `const __name = (work) => work; return (${work})(...arguments)`;
    return this.engine.send('execute/sync', { script, args }) as Promise<Result>;
  }

  private async click(): Promise<Step> {
    await this.point(this.random());
    return ['click', this.same()];
  }

  private async drag(): Promise<Step> {
    const start = this.random();
    if (this.state.from < this.state.to) {
      // It would be dragged away.
      await this.press('Left');
    }
    // Draws over at most 0.3 of the range and no further than 0.99. From 0.9, a stretch of 0.2
    // would reach 1.1 and is cut to 0.99.
    await this.point(start, Math.min(0.99, start + this.random() * 0.3));
    return ['drag', this.same()];
  }

  private async write(): Promise<Step> {
    const count = this.written++;
    const letter = (first: string, index: number) => String.fromCharCode(first.charCodeAt(0) + (index % 26));
    // Makes neighbouring words differ, so that a lost or moved one is noticed: number 0 is aA,
    // number 27 is bB. They repeat after 26 times 26 words.
    const word = letter('a', count) + letter('A', Math.floor(count / 26));
    const [before, after] = [count % 3 ? '' : ' ', count % 4 ? '' : ' '];
    // An undo may stop after the selection was removed or after the first letter, so both states
    // count as seen.
    this.remember('', word[0]);
    if (this.isPhone) {
      await this.engine.compose(word, before + word + after);
    } else {
      await this.press(...before, ...word, ...after);
    }
    // The spaces are typed but not expected, just as breakLine expects no new letter.
    return [`write "${before}${word}${after}"`, this.replace(word)];
  }

  private async compose(): Promise<Step> {
    this.remember('', 'n', 'ni');
    await this.engine.compose('ni', '你');
    return ['compose "你"', this.replace('你')];
  }

  private async delete(): Promise<Step> {
    const { letters, from, to, closed } = this.state;
    const isBack = this.random() < 0.5;
    if (isBack && this.isPhone) {
      await pause(TAP);
      // A key without a name tells the editor nothing, so the command that comes with it does the
      // deleting.
      await this.say('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...UNNAMED, commands: ['deleteBackward'] });
      await this.say('Input.dispatchKeyEvent', { type: 'keyUp', ...UNNAMED });
    } else {
      await this.press(isBack ? 'Backspace' : 'Delete');
    }
    // Closed ranges that end at the caret, or begin there for Delete, may disappear as a whole.
    const near = closed.filter((place) => place[isBack ? 1 : 0] === from);
    // Backspace at place 0 would cut from -1, which slice counts from the end, so that cut is
    // dropped.
    const cuts = [isBack ? [from - 1, from] : [from, from + 1], ...near].filter(([start]) => start >= 0);
    const rests = cuts.map(([start, end]) => letters.slice(0, start) + letters.slice(end));
    // With the caret at 2 in abc, Backspace may leave ac. The unchanged letters are allowed too,
    // as it may remove something that is no letter.
    return [isBack ? 'Backspace' : 'Delete', from < to ? this.replace('') : { letters: [letters, ...rests] }];
  }

  private async breakLine(): Promise<Step> {
    const isSoft = this.random() < 0.3;
    await pause(this.isPhone ? TAP : 0);
    await (isSoft ? this.hold('Shift', 'Enter') : this.press('Enter'));
    return [isSoft ? 'Shift+Enter' : 'Enter', this.replace('')];
  }

  private async move(): Promise<Step> {
    const keys = this.pickMoves();
    await this.press(...keys);
    return [keys.join(' '), this.same()];
  }

  private async select(): Promise<Step> {
    const keys = this.pickMoves();
    await this.hold('Shift', ...keys);
    return [`Shift+${keys.join(' ')}`, this.same()];
  }

  private async format(): Promise<Step> {
    const { letters, from, to } = this.state;
    const button = this.pick(BUTTONS);
    // The editor gives way to a longer value below it.
    let place = await this.run(findButton, button);
    // Looks again every 60 milliseconds until the button is twice in the same place. A tap on a
    // button that still moves would land beside it.
    for (let isStill = false; !isStill; ) {
      await pause(TAP);
      const next = await this.run(findButton, button);
      isStill = next.x === place.x && next.y === place.y;
      place = next;
    }
    await this.tap(place);
    // Formatting must change neither the letters nor what is selected.
    return [`[${button}]`, { letters: [letters], from, to }];
  }

  private async copyOrPaste(): Promise<Step> {
    const { letters, from, to, isEmpty } = this.state;
    const key = this.pick(['x', 'c', 'v', 'v']);
    const isPaste = key === 'v';
    // With nothing copied yet, or nothing selected to copy, the step becomes a move and is named
    // as one.
    if (isPaste ? this.copied === undefined : isEmpty) {
      return this.move();
    }
    await this.hold('Control', key);
    // Takes the letters from the state before the key, as after a cut they are no longer in the
    // page.
    if (!isPaste) {
      this.copied = letters.slice(from, to);
    }
    return [`Control+${key}`, key === 'c' ? this.same() : this.replace(isPaste ? this.copied! : '')];
  }

  private async undoOrRedo(): Promise<Step> {
    // WebKit on Linux, unlike Safari, does again what was undone before something else was written.
    const isRedo = this.last === 'undo' && this.random() < 0.5;
    await this.run(undo, isRedo);
    // How much one undo takes back is left open, so whatever has been there before is accepted.
    return [isRedo ? 'redo' : 'undo', { letters: [...this.seen] }];
  }

  /**
   * Says nothing about the selection, because a click or an arrow key may leave it anywhere.
   */
  private same(): Expected {
    return { letters: [this.state.letters] };
  }

  /**
   * Puts the new letters in place of the selection and the caret behind them. With 1 to 3 selected
   * in abcd, adding xY gives axYd with the caret at 3.
   */
  private replace(added: string): Expected {
    const { letters, from, to } = this.state;
    const place = from + added.length;
    return { letters: [letters.slice(0, from) + added + letters.slice(to)], from: place, to: place };
  }

  /** What stands there meanwhile, to which an undo may return. */
  private remember(...added: readonly string[]): void {
    // Works from the state before the step, so it has to be called before follow replaces that
    // state.
    added.forEach((one) => this.seen.add(this.replace(one).letters[0]));
  }

  private pick<Item>(items: readonly Item[]): Item {
    return items[Math.floor(this.random() * items.length)];
  }

  private pickMoves(): string[] {
    return Array.from({ length: 1 + Math.floor(this.random() * 4) }, () => this.pick(MOVES));
  }

  private async say(cmd: string, params: object): Promise<void> {
    await this.engine.send('goog/cdp/execute', { cmd, params });
  }

  /** Taps there, or draws the pointer from one place to the other. */
  private async point(...shares: readonly number[]): Promise<void> {
    // All places are looked up before the pointer goes down, as no script can run in the middle of
    // one chain of actions.
    const places = [];
    for (const share of shares) {
      places.push(await this.run(findPoint, share));
    }
    await this.tap(...places);
  }

  private tap(...places: readonly { x: number; y: number }[]): Promise<void> {
    // With one place this is a tap. With a second one the pointer moves there while the button is
    // down, which makes it a drag.
    const [first, ...others] = places.map((place) => ({ type: 'pointerMove', duration: 0, ...place }));
    return this.act('pointer', [
      first,
      { type: 'pointerDown', button: 0 },
      ...others,
      { type: 'pointerUp', button: 0 },
    ]);
  }

  private press(...keys: readonly string[]): Promise<void> {
    return this.act('key', keys.flatMap(pressKey));
  }

  private hold(held: string, ...keys: readonly string[]): Promise<void> {
    // The held key goes down first and comes up last, so that all the others are pressed in
    // between.
    const [down, up] = pressKey(held);
    return this.act('key', [down, ...keys.flatMap(pressKey), up]);
  }

  private async act(type: 'key' | 'pointer', actions: readonly object[]): Promise<void> {
    await this.engine.send('actions', { actions: [{ type, id: type, actions }] });
  }
}

function pressKey(key: string): [object, object] {
  const value = KEYS[key] ?? key;
  return [
    { type: 'keyDown', value },
    { type: 'keyUp', value },
  ];
}
