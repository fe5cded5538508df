/*
 * Reads a real form element once and compares all its answers together, so that each kind of field
 * is covered by one expectation.
 */
import { TestBed } from '@angular/core/testing';
import { CoreQuestionHelperProvider } from './question-helper.service';

test('a form gives what is typed, chosen and ticked in it, under the names and values of the site', () => {
  const form = document.createElement('form');
  form.innerHTML = `
    <input name="word" value="newt" /><textarea name="text">a\nb</textarea><input value="no name" />
    <select name="list"><option value="1">one</option><option value="2" selected>two</option></select>
    <input type="radio" name="one" value="a" /><input type="radio" name="one" value="b" checked />
    <input type="radio" name="none" value="a" />
    <input type="checkbox" name="ticked" value="7" checked /><input type="checkbox" name="empty" value="8" />`;
  // The field without a name and the radio group without a choice must give no value, whereas the
  // empty box gives "0" and the ticked one its own "7".
  expect(TestBed.inject(CoreQuestionHelperProvider).getAnswersFromForm(form)).toEqual({
    word: 'newt',
    text: 'a\nb',
    list: '2',
    one: 'b',
    ticked: '7',
    empty: '0',
  });
});
