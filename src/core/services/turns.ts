/** Runs works that must not overtake each other, whatever becomes of the ones before. */
export class CoreTurns {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Works with different names do not wait for each other. */
  async take<Result>(work: () => Promise<Result>, name = ''): Promise<Result> {
    const turn = Promise.allSettled([this.last.get(name)]).then(work);
    this.last.set(name, turn);
    try {
      return await turn;
    } finally {
      if (this.last.get(name) === turn) {
        this.last.delete(name);
      }
    }
  }

  /** Whether a work of this name goes on, or waits for its turn. */
  isTaken(name = ''): boolean {
    return this.last.has(name);
  }
}
