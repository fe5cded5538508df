import type { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type CoreBuildConfiguration, CoreConfigConstants } from '@core/services/config-constants';
import { FileStorage } from '@platform/files/file-storage';
import { Secrets } from '@platform/secrets';
import { SqlDatabases } from '@platform/sql/databases';
import { MemoryDatabases } from './memory-databases';

class MemoryFiles extends FileStorage {
  override readonly available = true;
  private readonly files = new Map<string, File>();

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

/** What stays on a device while the app is closed, in memory. */
export class MemoryDevice {
  readonly databases = new MemoryDatabases();
  readonly files = new MemoryFiles();
  readonly secrets = new MemorySecrets();

  /** Starts the app anew; `TestBed.inject` gives its services. */
  startApp(configuration: Partial<CoreBuildConfiguration> = {}, providers: Provider[] = []): void {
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
  }
}
