import { Injectable } from '@angular/core';

/** Encrypts texts for storage with a key that the browser keeps and does not hand out. */
@Injectable({ providedIn: 'root' })
export class Secrets {
  /** An empty text stays empty. */
  encrypt(text: string): Promise<string> {
    throw new Error(`not built ${text.length}`);
  }

  /** Gives an empty text when the key was lost. */
  decrypt(stored: string): Promise<string> {
    throw new Error(`not built ${stored.length}`);
  }
}
