// Installs what the project needs and the machine lacks. Uses nothing but Node itself.
import { execFileSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';

const INSTALLED = 'node_modules/.package-lock.json';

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

function find(name) {
  try {
    return execFileSync('which', [name], { encoding: 'utf8' }).trim();
  } catch {
    return undefined;
  }
}

function install(name) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    return undefined;
  }
  console.log('Installing Chromium …');
  try {
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'ignore' });
    execFileSync('apt-get', ['install', '-y', '-qq', name], { stdio: 'ignore' });
  } catch {
    return undefined;
  }
  return find(name);
}
