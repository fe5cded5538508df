// Joins what loads together: the main file, what the first pages of an account load, and a course.
import { readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { rolldown } from 'rolldown';
import { LATER, splitStart } from './split-start.js';

const FIRST_PAGES = /^(menu|my-overview)\.page-/;
/** Parts that Ionic loads for every page. A visitor has no use for the rest. */
const IONIC = /^p-/;
/** A course with its tabs, and the rows of its activities. */
const COURSE =
  /^(section\.page|(course|text)-contents\.service|[\w-]+-module\.handler|(course-completion|grades|user)\.handlers|single-activity-format\.handler)-/;
/** Visitors read texts with markup, too, and have no use for a course. */
const TEXTS = /^html-cleaner-/;

/** Bytes from which on a file of the build counts as large. */
const LARGE = 20_000;
const JOINED = ['angular', 'base', 'course', 'ionic', 'later', 'start', 'texts'];
/** Has the browser compile a file while it arrives, and not each function when it is first called. */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

/** Returns the start page for who comes again, mostly with an account: what its first pages load comes with it. */
export async function joinStart(folder) {
  const page = resolve(folder, 'index.html');
  const html = readFileSync(page, 'utf8').replace(/<link rel="modulepreload"[^>]*>/g, '');
  const [main] = html.match(/\bmain-[\w-]+\.js/);
  const scripts = readdirSync(folder).filter((file) => file.endsWith('.js'));
  const find = (name) => {
    const found = scripts.filter((file) => name.test(file));
    if (!found.length) {
      throw new Error(`The files to join have other names by now than ${name}`);
    }
    return found.map((file) => resolve(folder, file));
  };

  const files = new Map(
    scripts.map((file) => {
      const code = dropUnused(readFileSync(join(folder, file), 'utf8'));
      return [file, file === main ? importEffects(code) : code];
    }),
  );
  const split = splitStart(main, files);
  let nameGroup;
  const bundle = await rolldown({
    input: resolve(folder, main),
    preserveEntrySignatures: 'allow-extension',
    plugins: [
      {
        name: 'split',
        resolveId: (source) => (split.has(basename(source)) ? resolve(folder, basename(source)) : null),
        load: (file) => split.get(basename(file)),
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: true, compress: false },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
    codeSplitting: {
      includeDependenciesRecursively: false,
      groups: [{ name: (file, build) => (nameGroup ??= makeGroups(resolve(folder, main), find, build))(file) }],
    },
  });
  await bundle.close();

  const joined = new Set(output.flatMap(({ moduleIds }) => moduleIds).map((file) => basename(file)));
  scripts.filter((file) => joined.has(file)).forEach((file) => rmSync(join(folder, file)));
  for (const { fileName, name, isEntry, code } of output) {
    writeFileSync(join(folder, fileName), isEntry || JOINED.includes(name) ? COMPILE_AT_ONCE + code : code);
  }
  const entry = output.find(({ isEntry }) => isEntry);
  const start = output.find(({ name }) => name === 'start');
  const icons = output.find(({ name }) => name.startsWith('ionicons'));
  const joinedPage = html.replaceAll(main, entry.fileName);
  writeFileSync(page, link(joinedPage, [entry], output));
  return link(joinedPage, [entry, start, icons], output);
}

/** The build also has each file import what only others use of its packages. No part of them does anything by being there. */
function dropUnused(code) {
  return code.replace(/\bimport"\.\/chunk-[\w-]+\.js";/g, '');
}

/**
 * Ionic itself loads the marks of taps and focus, and what keeps a field above the keyboard, once the app shows. It asks
 * once, so on a bad network they would be missing until the next start.
 */
function importEffects(code) {
  const effects = code.match(/(?<=import\()"\.\/p-[^"]+"/g);
  if (!effects) {
    throw new Error('Ionic loads its effects in another way by now');
  }
  return effects.map((file) => `import ${file};`).join('') + code;
}

/** Tells in which joined file a file of the build belongs. The others follow from who imports them. */
function makeGroups(main, find, build) {
  const initial = findImports([main], build);
  const size = (file) => build.getModuleInfo(file).code.length;
  // Three files of about the same size arrive and are compiled side by side. The framework is by far the largest part.
  const large = [...initial].filter((file) => file !== main && size(file) > LARGE).sort((a, b) => size(b) - size(a));
  const [angular, base] = [large.slice(0, 1), large].map((files) => findImports(files, build));
  const [firstPages, ionic, texts, course] = [FIRST_PAGES, IONIC, TEXTS, COURSE].map((name) =>
    findImports(find(name), build),
  );
  return (file) => {
    if (file.endsWith(LATER)) {
      return 'later';
    }
    if (initial.has(file)) {
      return angular.has(file) ? 'angular' : base.has(file) ? 'base' : null;
    }
    if (firstPages.has(file)) {
      return ionic.has(file) ? 'ionic' : 'start';
    }
    return texts.has(file) ? 'texts' : course.has(file) ? 'course' : null;
  };
}

/** The files and all that they import. */
function findImports(files, build) {
  const found = new Set(files);
  for (const file of found) {
    // The build also leaves files that nothing loads.
    (build.getModuleInfo(file)?.importedIds ?? []).forEach((imported) => found.add(imported));
  }
  return found;
}

/** Has the page fetch these files, all that they import and its looks before it does anything else. */
function link(page, chunks, output) {
  const files = new Set(chunks.map(({ fileName }) => fileName));
  for (const file of files) {
    output.find((chunk) => chunk.fileName === file).imports.forEach((imported) => files.add(imported));
  }
  const [styles] = page.match(/\bstyles-[\w-]+\.css/);
  const links = [...files].map((file) => `<link rel="modulepreload" href="${file}">`);
  // Without its looks the browser draws an empty page first.
  return page.replace('<script>', `${links.join('')}<link rel="preload" href="${styles}" as="style">$&`);
}
