import { Injectable } from '@angular/core';
import { useStorage } from './device-error';
import { isStorageRefused } from './files/folders';

const DATABASE = 'secrets';
const STORE = 'keys';
const KEY = 'main';
const ALGORITHM = 'AES-GCM';
const VECTOR_LENGTH = 12;

/** Encrypts texts for storage with a key that the browser keeps and does not hand out. */
@Injectable({ providedIn: 'root' })
export class Secrets {
  private key?: Promise<CryptoKey>;

  /** For whoever will decrypt soon. */
  prepare(): void {
    this.getKey().catch(() => undefined);
  }

  /** An empty text stays empty. */
  async encrypt(text: string): Promise<string> {
    if (!text) {
      return '';
    }
    const iv = crypto.getRandomValues(new Uint8Array(VECTOR_LENGTH));
    const hidden = await crypto.subtle.encrypt({ name: ALGORITHM, iv }, await this.getKey(), encode(text));
    return btoa(String.fromCharCode(...iv, ...new Uint8Array(hidden)));
  }

  /** Gives an empty text when the key was lost. */
  async decrypt(stored: string): Promise<string> {
    if (!stored) {
      return '';
    }
    try {
      const bytes = Uint8Array.from(atob(stored), (character) => character.charCodeAt(0));
      const iv = bytes.subarray(0, VECTOR_LENGTH);
      const hidden = bytes.subarray(VECTOR_LENGTH);
      const text = await crypto.subtle.decrypt({ name: ALGORITHM, iv }, await this.getKey(), hidden);
      return new TextDecoder().decode(text);
    } catch {
      return '';
    }
  }

  private getKey(): Promise<CryptoKey> {
    this.key ??= useStorage(loadKey);
    // The next text tries again.
    this.key.catch(() => (this.key = undefined));
    return this.key;
  }
}

function encode(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}

async function loadKey(): Promise<CryptoKey> {
  try {
    return await loadStoredKey();
  } catch (error) {
    // What it encrypts lasts no longer than the key.
    if (await isStorageRefused()) {
      return generateKey();
    }
    throw error;
  }
}

async function loadStoredKey(): Promise<CryptoKey> {
  const opening = indexedDB.open(DATABASE);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  const database = await settled(opening);
  try {
    const reading: IDBRequest<CryptoKey | undefined> = database.transaction(STORE).objectStore(STORE).get(KEY);
    return (await settled(reading)) ?? (await makeKey(database));
  } finally {
    database.close();
  }
}

/** Another tab may have been faster: the key that was stored first holds for both. */
async function makeKey(database: IDBDatabase): Promise<CryptoKey> {
  const made = await generateKey();
  const transaction = database.transaction(STORE, 'readwrite', { durability: 'strict' });
  const keys = transaction.objectStore(STORE);
  const reading: IDBRequest<CryptoKey | undefined> = keys.get(KEY);
  reading.onsuccess = () => {
    if (!reading.result) {
      keys.put(made, KEY);
    }
  };
  await new Promise((resolve, reject) => {
    transaction.oncomplete = resolve;
    transaction.onabort = () => reject(transaction.error);
  });
  return reading.result ?? made;
}

function generateKey(): Promise<CryptoKey> {
  return crypto.subtle.generateKey({ name: ALGORITHM, length: 256 }, false, ['encrypt', 'decrypt']);
}

function settled<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
