/*
 * Checks the page with a user's details by starting the app against a test server, rewriting one
 * account there and reading the rendered rows and links. The open helper does the setup for all
 * tests: each passes only the values it is about, and the rest of the listed details are blanked.
 */
import { TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import { Device } from '@platform/device';
import type { Account } from '@site/records/accounts';
import { startApp } from '@testing/start-app';
import { userFeature } from './user.feature';

/**
 * The id of the account that the tests rewrite and open.
 */
const LENA = 3;

/**
 * The name serves as both shortname and name, so a test can vary the label on which the phone
 * number is found.
 */
const phone = (value: string, name = 'Contact Number') => ({
  type: 'text',
  shortname: name,
  name,
  value,
  description: '',
});
/**
 * Blanks what the account would otherwise bring along, so that only a test's own values produce
 * rows.
 */
const NOTHING = { email: '', city: '', country: '', interests: '', description: '', customfields: [] };

/** Opens the page about the learner with these values, and gives its rows as "heading text". */
async function open(values: Partial<Account>, isAndroid = false): Promise<{ rows: string[]; links: string[] }> {
  // The configured map service is used off Android, and the stubbed Device decides which of the
  // two kinds of map link appears.
  const { server } = await startApp([userFeature], {
    configuration: { mapservice: 'https://map.example/' },
    providers: [{ provide: Device, useValue: { isAndroid } }],
  });
  // Changes the server's record in place, before the page asks for it. The test's values come last
  // and so win over the blanks.
  Object.assign(server.state.records.accounts.find(({ id }) => id === LENA)!, NOTHING, values);
  const { componentInstance, nativeElement } = TestBed.createComponent(CorePageStack);
  await componentInstance.nav.setRoot('CoreUserAboutPage', { userId: LENA });
  const element: HTMLElement = nativeElement;
  // The missing spinner alone could also mean that nothing is drawn yet, so the name has to be
  // there as well.
  await vi.waitFor(() => {
    TestBed.tick();
    expect(element.querySelector('.core-loading-container')).toBeNull();
    expect(element.textContent).toContain('Lena');
  });
  const texts = (selector: string) =>
    [...element.querySelectorAll(selector)].map(({ textContent }) => textContent.trim());
  // The text of the empty box is counted as a row, which lets a test tell an empty page from one
  // that drew nothing.
  return {
    rows: [...texts('li'), ...texts('core-empty-box')],
    links: [...element.querySelectorAll('li a')].map((link) => link.getAttribute('href')!),
  };
}

// In the first case phone1 is "1" but the link dials 0912, from the custom field. In the second
// the later field is empty and still wins over 0912, so there is no link. The third shows that the
// name is matched with its capitals.
test.each([
  { what: 'the number that the app keeps', values: { phone1: '1', customfields: [phone('0912')] }, row: '0912' },
  { what: 'the last of two', values: { customfields: [phone('0912'), phone('')] }, row: undefined },
  { what: 'no field of another name', values: { customfields: [phone('1', 'contact number')] }, row: undefined },
])('the phone is $what', async ({ values, row }) => {
  const { links } = await open(values);
  expect(links).toEqual(row ? [`tel:${row}`] : []);
});

test.each([
  { isAndroid: true, map: 'geo:0,0' },
  { isAndroid: false, map: 'https://map.example/' },
])('an address holds the city and opens $map', async ({ isAndroid, map }) => {
  const { links } = await open({ address: '1 Hill Road', city: 'Bath & Wells', country: 'GB' }, isAndroid);
  expect(links).toEqual([expect.stringContaining(`${map}?q=1%20Hill%20Road`)]);
  // The ampersand must arrive as %26, or it would end the query parameter after "Bath". The code
  // GB has become the country's name by then.
  expect(links[0]).toContain('Bath%20%26%20Wells%2C%20United%20Kingdom');
});

// The second address has no scheme, and its link must still start with https, or it would be taken
// as a path within the app.
test.each(['https://school.example/lena/', 'school.example'])('the web page %s lies outside the site', async (url) => {
  const { links } = await open({ url });
  expect(links).toEqual([expect.stringMatching(/^https:\/\/school\.example/)]);
});

test('somebody who tells nothing has an empty page', async () => {
  // A phone1 on its own does not count as a detail: only the custom field gives a number.
  expect((await open({ phone1: '0912' })).rows).toEqual(['core.user.detailsnotavailable']);
});
