/*
 * Checks which markup CoreIcons finds for a name, and which icons CoreIconComponent marks as
 * turning with the line of reading. The answers of fetch come from the installed ionicons package,
 * so names are looked up in real drawings.
 */
import { readFileSync } from 'node:fs';
import { TestBed } from '@angular/core/testing';
import { CoreIcons } from './icon-sets/icons.service';
import { OLD_NAMES } from './icon-sets/old-names';
import { CoreIconComponent } from './icon';

const ALL_IONICONS = readFileSync('node_modules/ionicons/dist/ionicons.symbols.svg', 'utf8');

const findIcon = (name: string) => TestBed.inject(CoreIcons).find(name);

// The body of a Response can be read only once, so each call gets a new one.
beforeEach(() => vi.stubGlobal('fetch', async () => new Response(ALL_IONICONS)));
afterEach(() => vi.unstubAllGlobals());

test("finds icons by today's names, by old ones and by those that only the site knows", async () => {
  const names = [
    'trash',
    'md-create',
    'more',
    'fa-pencil-square-o',
    'fa-calendar',
    'pizza',
    'ios-heart-outline',
    ...OLD_NAMES.keys(),
  ];
  for (const name of names) {
    // [^] also matches line breaks. The name is passed along so that a failure tells which icon is
    // missing.
    expect(await findIcon(name), name).toMatch(/^<svg [^]*<(path|rect|circle|ellipse) [^]*<\/svg>$/);
  }
  expect(await findIcon('more')).toBe(await findIcon('ellipsis-vertical'));
});

// "constructor" is inherited by ordinary objects, so a lookup that went beyond a set's own keys
// would find something.
test.each(['', 'no-such-icon', 'constructor', 'fa-no-such-icon', 'x" onload="'])(
  'draws nothing for "%s"',
  async (name) => {
    expect(await findIcon(name)).toBe('');
  },
);

test('only what points along the line of reading turns with it', () => {
  const turns = (name: string) => {
    const icon = TestBed.createComponent(CoreIconComponent);
    icon.componentRef.setInput('name', name);
    icon.detectChanges();
    return icon.nativeElement.matches('.core-icon-turns');
  };
  const names = [
    'send',
    'log-out',
    'undo',
    'open',
    'list',
    'fa-list-ul',
    'arrow-dropleft-circle',
    'md-arrow-forward',
    'chevron-forward',
  ];
  expect(names.filter((name) => !turns(name))).toEqual([]);
  // "fa-list-ol" begins like a list but is excepted, and "lock-open" has its "open" too late, as
  // the pattern holds from the beginning of the name.
  const others = [
    'fa-list-ol',
    'play-circle',
    'skip-forward',
    'fastforward',
    'search',
    'create',
    'arrow-dropdown',
    'lock-open',
    'refresh',
  ];
  expect(others.filter(turns)).toEqual([]);
});
