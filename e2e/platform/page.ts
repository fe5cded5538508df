// Bundled for the browser: gives the tests the device's services of one page.
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { FileStorage } from '@platform/files/file-storage';
import { Device } from '@platform/device';
import { KeyValueStore } from '@platform/key-value-store';
import { Network } from '@platform/network';
import { Secrets } from '@platform/secrets';
import { SqlDatabases } from '@platform/sql/databases';
import { TabOwner } from '@platform/tab-owner';
import { Windows } from '@platform/windows';

/**
 * Makes an Angular application without a root component, so nothing is drawn, and takes the
 * services from its one injector.
 */
async function start() {
  const { injector } = await createApplication();
  return {
    databases: injector.get(SqlDatabases),
    device: injector.get(Device),
    files: injector.get(FileStorage),
    network: injector.get(Network),
    secrets: injector.get(Secrets),
    store: injector.get(KeyValueStore),
    tabs: injector.get(TabOwner),
    windows: injector.get(Windows),
  };
}

/**
 * Only a var adds a property to the type of globalThis; let or const would not.
 */
declare global {
  var platform: ReturnType<typeof start>;
}

// Stores the promise, not its result, so a test can await it right after goto, whether or not the
// services are ready.
globalThis.platform = start();
