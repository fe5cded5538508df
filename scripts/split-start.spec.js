import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { splitStart } from './split-start.js';

const FILES = {
  'main.js': 'import{a as count,b as add}from"./shared.js";add();globalThis.counts=[count()];',
  'shared.js':
    'globalThis.started=(globalThis.started??0)+1;' +
    'var n=5,before=n,names=new Map,Late=(()=>{class e{static first=before}return e})();' +
    'function count(){return n}function add(){n++}function reset(){n=0}function late(){return[before,Late.first,names.size]}' +
    'export{count as a,add as b,reset as c,late as d};',
  'page.js': 'import{a as count,c as reset,d}from"./shared.js";export const found=d();reset();counts.push(count());',
};

test('later pages find what the first one left out, in the state that it has by then', async ({ onTestFinished }) => {
  const split = splitStart('main.js', new Map(Object.entries(FILES)));
  expect(split.get('shared.js')).not.toMatch(/Late|names/);

  const folder = mkdtempSync(join(tmpdir(), 'split-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const rename = (text) => text.replaceAll('.js?later', '-later.js');
  split.forEach((code, name) => writeFileSync(join(folder, rename(name)), rename(code)));
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}');
  const load = (name) => import(/* @vite-ignore */ pathToFileURL(join(folder, name)).href);
  await load('main.js');
  const { found } = await load('page.js');
  expect(found).toEqual([5, 5, 0]);
  expect(globalThis.counts).toEqual([6, 0]);
  expect(globalThis.started).toBe(1);
});
