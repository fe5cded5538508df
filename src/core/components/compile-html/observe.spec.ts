import { observe } from './observe';

test('tells of changes at any depth, and of none that is none', () => {
  const onChange = vi.fn();
  const changes = (change: () => void) => {
    onChange.mockClear();
    change();
    return onChange.mock.calls.length > 0;
  };
  const target = observe(
    { name: '', items: [{ title: '' }], fixed: Object.freeze([{ title: '' }]) } as {
      name: string;
      chosen?: object;
      items: { title: string }[];
      fixed: readonly object[];
    },
    onChange,
  );

  expect(changes(() => (target.name = 'Ada'))).toBe(true);
  expect(changes(() => (target.items[0].title = 'First'))).toBe(true);
  expect(changes(() => (target.chosen = target.items[0]))).toBe(true);
  expect(target.chosen).toBe(target.items[0]);
  expect(changes(() => target.items.pop())).toBe(true);
  expect(changes(() => delete target.chosen)).toBe(true);
  expect(changes(() => (target.name = 'Ada'))).toBe(false);
  expect(target).toEqual({ name: 'Ada', items: [], fixed: [{ title: '' }] });
});

test('leaves no proxy in what others have too', () => {
  const shared: { grade?: object; chosen: object[] } = { chosen: [] };
  const target = observe({ shared, wood: { name: 'Oak' } }, () => {});
  target.shared.grade = target.wood;
  target.shared.chosen.push({ wood: target.wood, others: [target.wood] });

  const wood = { name: 'Oak' };
  expect(structuredClone(shared)).toEqual({ grade: wood, chosen: [{ wood, others: [wood] }] });
});
