/*
 * Checks three readers of the lesson helper on small pieces of HTML. Each row gives the method,
 * the HTML and the whole result, and the rows cover edges such as a missing link or button, a
 * second one, and a name that comes twice.
 */
import { TestBed } from '@angular/core/testing';
import { AddonModLessonHelperProvider } from './lesson-helper.service';

/**
 * These methods all take a single string, which lets one expression call whichever a row names.
 */
type Operation = 'formatActivityLink' | 'getContentPageAnswerDataFromHtml' | 'getPageButtonsFromHtml';

/**
 * The form is left open, so that a row can put its own submit control in before closing it. Both
 * hidden inputs are named a, so the data keeps '2'.
 */
const WAY = '<form><input type="hidden" name="a" value="1"><input type="hidden" name="a" value="2">';

test.each<[Operation, string, object]>([
  ['formatActivityLink', 'On <b>foot</b>', { formatted: false, label: 'On <b>foot</b>', href: '' }],
  [
    'formatActivityLink',
    '<a href="https://a.example/">One</a><a href="https://b.example/">Two</a>',
    { formatted: true, label: 'One', href: 'https://a.example/' },
  ],
  ['getContentPageAnswerDataFromHtml', ' <p>Text</p> ', { buttonText: '', content: '<p>Text</p>' }],
  [
    'getContentPageAnswerDataFromHtml',
    '<input type="button" value="Go"><input type="button" value="Stay">',
    { buttonText: 'Go', content: '<input type="button" value="Stay">' },
  ],
  ['getPageButtonsFromHtml', `${WAY}</form>`, []],
  [
    'getPageButtonsFromHtml',
    '<div class="branchbuttoncontainer"><form><button type="submit">x</button></form></div>',
    [],
  ],
  [
    'getPageButtonsFromHtml',
    `${WAY}<input type="submit" id="go" name="b" value="Go"></form>`,
    [{ id: 'go', title: 'Go', content: 'Go', data: { a: '2' } }],
  ],
  [
    'getPageButtonsFromHtml',
    `<div class="branchbuttoncontainer">${WAY}<button type="submit" title="On"> <b>Go</b> </button></form></div>`,
    [{ id: '', title: 'On', content: '<b>Go</b>', data: { a: '2' } }],
  ],
])('%s reads %s', (operation, html, expected) => {
  expect(TestBed.inject(AddonModLessonHelperProvider)[operation](html)).toEqual(expected);
});
