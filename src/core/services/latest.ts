import { DestroyRef, inject } from '@angular/core';

/** Whether nothing was begun since, and the user is still there. */
export type CoreIsLatest = () => boolean;

/**
 * What is read anew while an earlier answer is still on its way: only the last reading shows, or fails, and none of them once
 * the user has left. It is made with the component that shows it:
 *
 *     private readonly latest = latest();
 *
 *     private load(): Promise<void> {
 *       return this.latest(
 *         () => this.users.getProfile(this.userId()),
 *         (user) => this.user.set(user),
 *         (error) => this.reading.failed(error, 'core.user.errorloaduser'),
 *       );
 *     }
 */
export function latest() {
  const destroyRef = inject(DestroyRef);
  let count = 0;
  return async <Result>(
    read: (isLatest: CoreIsLatest) => Promise<Result>,
    show: (result: Result) => unknown,
    fail: (error: unknown) => unknown,
  ): Promise<void> => {
    const turn = ++count;
    const isLatest = () => turn === count && !destroyRef.destroyed;
    try {
      const result = await read(isLatest);
      if (isLatest()) {
        await show(result);
      }
    } catch (error) {
      if (isLatest()) {
        await fail(error);
      }
    }
  };
}
