// Makes the PNG pictures of src/assets/img/ from their SVG sources: node scripts/pictures.js
import { chromium } from '@playwright/test';
import { readFileSync, readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { findBrowser } from './install.js';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Source, picture, width and height in pixels. */
const PICTURES = [
  ['sources/img/icon.svg', 'icon-192.png', 192, 192],
  ['sources/img/icon.svg', 'icon-512.png', 512, 512],
  ['sources/img/login_logo.svg', 'login_logo.png', 480, 480],
  ['sources/img/image.svg', 'image.png', 960, 288],
  ['sources/img/user-avatar.svg', 'user-avatar.png', 256, 256],
  // One for each kind of file; src/core/services/file-types.ts lists them.
  ...readdirSync(`${root}sources/img/files`).map((file) => [
    `sources/img/files/${file}`,
    `files/${file.replace('.svg', '.png')}`,
    64,
    64,
  ]),
];

const browser = await chromium.launch({ executablePath: findBrowser(), args: ['--no-sandbox'] });
const page = await browser.newPage();
for (const [source, picture, width, height] of PICTURES) {
  await page.setViewportSize({ width, height });
  await page.setContent(
    `<style>body { margin: 0 } svg { display: block }</style>${readFileSync(root + source, 'utf8')}`,
  );
  await page.screenshot({ path: `${root}src/assets/img/${picture}`, omitBackground: true });
}
await browser.close();
