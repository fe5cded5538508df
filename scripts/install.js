// Installs what the project needs and the machine lacks. Uses nothing but Node itself.
import { exec, execFileSync, execSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { promisify } from 'node:util';

const INSTALLED = 'node_modules/.package-lock.json';
const MAY_INSTALL = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
const APT_INSTALL = 'apt-get update -qq && apt-get install -y -qq';

/** The browsers that the app is tried in: the commands that drive them, and Debian's packages. */
const ENGINES = {
  Chromium: { commands: ['chromedriver'], packages: ['chromium-driver'] },
  Firefox: { commands: ['firefox-esr'], packages: ['firefox-esr'] },
  WebKit: {
    commands: ['WebKitWebDriver', 'gjs', 'Xvfb'],
    packages: ['webkit2gtk-driver', 'gir1.2-webkit2-4.1', 'gjs', 'xvfb'],
  },
};

export function installPackages() {
  if (!existsSync(INSTALLED) || statSync(INSTALLED).mtimeMs < statSync('package-lock.json').mtimeMs) {
    console.log('Installing packages …');
    execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { stdio: 'inherit' });
  }
}

/**
 * The path of Chromium; installs Debian's package where that is possible. The one without windows takes a third less of the
 * processor.
 */
export function findBrowser(name = 'chromium-headless-shell') {
  const path = process.env.CHROMIUM ?? find(name) ?? install(name) ?? find('chromium');
  if (!path) {
    throw new Error('The browser tests need Chromium: install it, or name its path in CHROMIUM.');
  }
  return path;
}

export function hasEngine(name) {
  return ENGINES[name].commands.every(find);
}

/** Installs what is missing where that is possible, and says which browser is not to be had. */
export async function installEngines() {
  for (const [name, { packages }] of Object.entries(ENGINES)) {
    if (!hasEngine(name) && MAY_INSTALL) {
      const install = promisify(exec)(`${APT_INSTALL} --no-install-recommends ${packages.join(' ')}`);
      await install.catch(() => {});
    }
    if (!hasEngine(name)) {
      console.log(`The app is not tried in ${name}, which is not to be had here: ${packages.join(', ')}`);
    }
  }
}

function find(name) {
  try {
    return execFileSync('which', [name], { encoding: 'utf8' }).trim();
  } catch {
    return undefined;
  }
}

function install(name) {
  if (!MAY_INSTALL) {
    return undefined;
  }
  console.log('Installing Chromium …');
  try {
    execSync(`${APT_INSTALL} ${name}`, { stdio: 'ignore' });
  } catch {
    return undefined;
  }
  return find(name);
}
