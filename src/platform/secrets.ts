import { Injectable } from '@angular/core';

const DATABASE = 'secrets';
const STORE = 'keys';
const KEY = 'main';
const ALGORITHM = 'AES-GCM';
const VECTOR_LENGTH = 12;

/** Encrypts texts for storage with a key that the browser keeps and does not hand out. */
@Injectable({ providedIn: 'root' })
export class Secrets {
  private key?: Promise<CryptoKey>;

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
    this.key ??= loadKey();
    return this.key;
  }
}

function encode(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}

async function loadKey(): Promise<CryptoKey> {
  const opening = indexedDB.open(DATABASE);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  const database = await settled(opening);
  const keys = (mode: IDBTransactionMode) => database.transaction(STORE, mode).objectStore(STORE);
  try {
    const stored: CryptoKey | undefined = await settled(keys('readonly').get(KEY));
    return stored ?? (await makeKey(keys));
  } finally {
    database.close();
  }
}

async function makeKey(keys: (mode: IDBTransactionMode) => IDBObjectStore): Promise<CryptoKey> {
  const key = await crypto.subtle.generateKey({ name: ALGORITHM, length: 256 }, false, ['encrypt', 'decrypt']);
  // Another tab may have been faster. The key that is stored holds for both.
  await settled(keys('readwrite').add(key, KEY)).catch(() => {});
  return settled(keys('readonly').get(KEY));
}

function settled<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}
