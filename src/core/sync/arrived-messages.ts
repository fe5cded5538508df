interface Written {
  /** Milliseconds since 1970. */
  readonly timecreated: number;
}

/** Which messages of a site were sent from here. Who says the same twice has two of them. */
export class CoreArrivedMessages {
  /** When they were written, by site and id. */
  private readonly times = new Map<string, number>();

  add(id: number, { timecreated }: Written, siteId: string): void {
    this.times.set(`${siteId} ${id}`, timecreated);
  }

  /** Whether the message with this id can be the written one, of which the site may have said nothing. */
  canBe(id: number, { timecreated }: Written, siteId: string): boolean {
    return (this.times.get(`${siteId} ${id}`) ?? timecreated) === timecreated;
  }
}
