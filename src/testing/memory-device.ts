import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CoreFeature } from '@core/feature';
import { type CoreBuildConfiguration, CoreConfigConstants } from '@core/services/config-constants';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import type { Downloaded } from '@platform/files/download';
import { type FileRequest, fetchFile } from '@platform/files/fetch-file';
import { type FileEntry, FileStorage } from '@platform/files/file-storage';
import { readEntries } from '@platform/files/zip';
import { Secrets } from '@platform/secrets';
import { SqlDatabases } from '@platform/sql/databases';
import { unzipSync } from 'fflate';
import { registerFeatures } from '../app/register-features';
import { MemoryDatabases } from './memory-databases';

class MemoryFiles extends FileStorage {
  override readonly available = true;
  private readonly files = new Map<string, File>();

  override get served(): boolean {
    return true;
  }

  override async whenServed(): Promise<void> {}

  override async download(
    request: FileRequest,
    path: string,
    onProgress?: (part: number) => void,
  ): Promise<Downloaded> {
    onProgress?.(0);
    const response = await fetchFile(request);
    const content = await response.arrayBuffer();
    await this.write(path, new Blob([content]));
    return { size: content.byteLength, type: response.headers.get('Content-Type')?.split(';')[0] ?? '' };
  }

  override async extract(archive: string, folder: string): Promise<number> {
    const zip = await this.read(archive);
    const contents = unzipSync(new Uint8Array(await zip.arrayBuffer()));
    for (const { names } of await readEntries(zip)) {
      const path = names.join('/');
      await this.write(`${folder}/${path}`, new Blob([contents[path] as Uint8Array<ArrayBuffer>]));
    }
    return this.size(folder);
  }

  override prepareCopy(): void {}

  override copy(data: Blob, path: string): Promise<void> {
    return this.write(path, data);
  }

  override async write(path: string, data: Blob | string): Promise<void> {
    this.files.set(path, new File([data], path));
  }

  override async read(path: string): Promise<File> {
    const file = this.files.get(path);
    if (!file) {
      throw new DOMException(`There is no file ${path}`, 'NotFoundError');
    }
    return file;
  }

  override async list(folder: string): Promise<FileEntry[]> {
    const names = this.below(folder).map((path) => path.slice(folder.length + 1).split('/'));
    return [...new Map(names.map(([name, ...rest]) => [name, { name, isFile: !rest.length }])).values()];
  }

  override async move(path: string, newPath: string): Promise<void> {
    this.files.set(newPath, await this.read(path));
    this.files.delete(path);
  }

  override async size(folder: string): Promise<number> {
    return this.below(folder).reduce((sum, path) => sum + this.files.get(path)!.size, 0);
  }

  override async delete(path: string): Promise<void> {
    [path, ...this.below(path)].forEach((file) => this.files.delete(file));
  }

  private below(folder: string): string[] {
    return [...this.files.keys()].filter((path) => path.startsWith(`${folder}/`));
  }
}

/** Hides texts well enough to see where they lie in the clear. */
class MemorySecrets extends Secrets {
  lost = false;

  override async encrypt(text: string): Promise<string> {
    return text && `hidden ${btoa(text)}`;
  }

  override async decrypt(stored: string): Promise<string> {
    return this.lost ? '' : atob(stored.replace('hidden ', ''));
  }
}

export interface AppOptions {
  readonly configuration?: Partial<CoreBuildConfiguration>;
  /** Stand-ins for services. */
  readonly providers?: readonly Provider[];
}

/** What stays on a device while the app is closed, in memory. */
export class MemoryDevice {
  readonly databases = new MemoryDatabases();
  readonly files = new MemoryFiles();
  readonly secrets = new MemorySecrets();

  constructor() {
    localStorage.clear();
  }

  /** Starts the app anew; `TestBed.inject` gives its services. */
  startApp(features: readonly CoreFeature[] = [], { configuration = {}, providers = [] }: AppOptions = {}): void {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        { provide: SqlDatabases, useValue: this.databases },
        { provide: FileStorage, useValue: this.files },
        { provide: Secrets, useValue: this.secrets },
        ...providers,
      ],
    });
    TestBed.inject(CoreConfigConstants).set(configuration as CoreBuildConfiguration);
    TestBed.runInInjectionContext(() => registerFeatures(features));
    TestBed.inject(CoreInitDelegate).executeInitHandlers();
  }
}
