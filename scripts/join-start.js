// Joins what shows together: some sixty files of an account's first pages into two, and as many of a course into one.
import { readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { rolldown } from 'rolldown';

/** The start page for who comes again, mostly with an account: what its first pages load comes with it. */
export const SECOND_VISIT = 'second-visit.html';

const FIRST_PAGES = /^(menu|my-overview)\.page-/;
/** Parts that Ionic loads for every page. A visitor has no use for the rest. */
const IONIC = /^p-/;
/** A course with its tabs, and the rows of its activities. */
const COURSE =
  /^(section\.page|[\w-]+-module\.handler|(course-completion|grades|user)\.handlers|single-activity-format\.handler)-/;
/**
 * Has the browser compile a joined file while it arrives, and not each function when it is first called. The main file
 * goes without: the start waits for it.
 */
const COMPILE_AT_ONCE = '//# allFunctionsCalledOnLoad\n';

export async function joinStart(folder) {
  const page = resolve(folder, 'index.html');
  const html = readFileSync(page, 'utf8');
  const [main] = html.match(/\bmain-[\w-]+\.js/);
  const scripts = readdirSync(folder).filter((file) => file.endsWith('.js'));
  const find = (name) => {
    const found = scripts.filter((file) => name.test(file));
    if (!found.length) {
      throw new Error(`The files to join have other names by now than ${name}`);
    }
    return found.map((file) => resolve(folder, file));
  };

  let groups;
  const nameGroup = (file, build) => {
    groups ??= [FIRST_PAGES, IONIC, COURSE].map((name) => findImports(find(name), resolve(folder, main), build));
    const [isOfFirstPages, isOfIonic, isOfCourse] = groups.map((files) => files.has(file));
    return isOfFirstPages ? (isOfIonic ? 'ionic' : 'start') : isOfCourse ? 'course' : null;
  };
  const bundle = await rolldown({ input: resolve(folder, main), preserveEntrySignatures: 'allow-extension' });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
    codeSplitting: { includeDependenciesRecursively: false, groups: [{ name: nameGroup }] },
  });
  await bundle.close();

  const joined = new Set(output.flatMap(({ moduleIds }) => moduleIds).map((file) => basename(file)));
  scripts.filter((file) => joined.has(file)).forEach((file) => rmSync(join(folder, file)));
  for (const { fileName, name, code } of output) {
    writeFileSync(join(folder, fileName), ['course', 'ionic', 'start'].includes(name) ? COMPILE_AT_ONCE + code : code);
  }
  const joinedMain = output.find(({ isEntry }) => isEntry).fileName;
  const joinedPage = html.replaceAll(main, joinedMain);
  writeFileSync(page, joinedPage);
  writeFileSync(
    resolve(folder, SECOND_VISIT),
    joinedPage.replace('</body>', `${linkStart(output, joinedMain)}</body>`),
  );
}

/** Elements that fetch the first pages' file and all that it imports. */
function linkStart(output, main) {
  const files = new Set([output.find(({ name }) => name === 'start').fileName]);
  for (const file of files) {
    const { imports } = output.find(({ fileName }) => fileName === file);
    imports.forEach((imported) => imported !== main && files.add(imported));
  }
  return [...files].map((file) => `<link rel="modulepreload" href="${file}">`).join('');
}

/** The files and all that they import, without the main one. */
function findImports(files, main, build) {
  const found = new Set(files);
  for (const file of found) {
    // The build also leaves files that nothing loads.
    const imports = build.getModuleInfo(file)?.importedIds ?? [];
    imports.forEach((imported) => imported !== main && found.add(imported));
  }
  return found;
}
