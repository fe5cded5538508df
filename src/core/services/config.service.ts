import { Injectable } from '@angular/core';

/** The app's settings store. */
@Injectable({ providedIn: 'root' })
export class CoreConfigProvider {
  get<Value extends string | number>(key: string, defaultValue: Value): Promise<Value> {
    throw new Error(`not built ${key} ${defaultValue}`);
  }

  set(key: string, value: string | number): Promise<void> {
    throw new Error(`not built ${key} ${value}`);
  }
}
