import { isFile } from './files';

/** Whoever serves the site then breaks the connection off. A caller without a network between gets what `fetch` gives. */
export class ConnectionBroken extends TypeError {
  override readonly message = 'Failed to fetch';
}

type Work = () => Promise<Response>;

interface Fault {
  /** A function or the path of an address; missing: all. */
  readonly target?: string;
  readonly answer: (work: Work, asked: string) => Promise<Response>;
  times: number;
}

/** What goes wrong because a test asked for it. */
export class Disturbances {
  private delays: { readonly target?: string; readonly milliseconds: number }[] = [];
  private faults: Fault[] = [];

  delay(target: string | undefined, milliseconds: number): void {
    this.delays.push({ target, milliseconds });
  }

  /** The next calls get this record and are not done. */
  answer(target: string | undefined, times: number, record: object): void {
    this.faults.push({ target, times, answer: async () => Response.json(record) });
  }

  /** The same, for a record that tells an error. */
  refuse(target: string | undefined, times: number, error: object): void {
    const answer = async (_: Work, asked: string) => Response.json(error, { status: isFile(asked) ? 403 : 200 });
    this.faults.push({ target, times, answer });
  }

  /** The next calls get a page instead of a record and are not done. */
  answerPage(target: string | undefined, times: number, status: number): void {
    const page = '<!doctype html><title>Something went wrong</title>';
    const headers = { 'content-type': 'text/html' };
    this.faults.push({ target, times, answer: async () => new Response(page, { status, headers }) });
  }

  breakOff(target: string | undefined, times: number, when: 'before' | 'after'): void {
    const answer = async (work: Work) => {
      if (when === 'after') {
        await work();
      }
      throw new ConnectionBroken();
    };
    this.faults.push({ target, times, answer });
  }

  end(): void {
    this.delays = [];
    this.faults = [];
  }

  async around(target: string, work: Work): Promise<Response> {
    const meets = (disturbance: { target?: string }) => (disturbance.target ?? target) === target;
    for (const { milliseconds } of this.delays.filter(meets)) {
      await new Promise((resolve) => setTimeout(resolve, milliseconds));
    }
    const fault = this.faults.find((candidate) => candidate.times > 0 && meets(candidate));
    if (!fault) {
      return work();
    }
    fault.times--;
    return fault.answer(work, target);
  }
}
