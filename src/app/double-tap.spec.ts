import { DoubleTap } from './double-tap';

test('the second half of a double tap reaches nothing that has come to its place', () => {
  new DoubleTap().listen();
  document.body.innerHTML = `
    <div class="ion-page"><button id="save"></button><button id="other"></button></div>
    <div class="ion-page"><button id="menu"></button><core-back-button><button id="back"></button></core-back-button></div>`;
  const heard: string[] = [];
  document.body.addEventListener('click', ({ target }) => heard.push((target as Element).id));
  const tap = (id: string, init: MouseEventInit = {}) =>
    document.getElementById(id)!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...init }));

  tap('save');
  tap('menu', { detail: 2 });
  expect(heard).toEqual(['save']);
  tap('menu', { detail: 2, clientX: 200 });
  tap('save', { detail: 1 });
  tap('other', { detail: 2 });
  tap('back', { detail: 2 });
  expect(heard).toEqual(['save', 'menu', 'save', 'other', 'back']);
});
