import type { Node as TextNode } from 'prosemirror-model';
import { viewClosed } from './closed-view';

test('a picture is shown anew after a change around it only where it had not come', async () => {
  const shown = { copy: () => document.createElement('img') };
  const node = { attrs: { shown } } as unknown as TextNode;
  const show = vi.fn(async (picture: Element, place: HTMLElement) => place.append(picture));
  const view = async () => {
    const { dom } = viewClosed(node, show);
    await Promise.resolve();
    return dom;
  };
  const first = await view();
  await view();
  expect(show).toHaveBeenCalledOnce();
  first.firstChild!.dispatchEvent(new Event('error'));
  await view();
  expect(show).toHaveBeenCalledTimes(2);
});
