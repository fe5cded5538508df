const TYPE = 'application/pdf';

export function isNamedPdf(address: string): boolean {
  return /\.pdf$/i.test(new URL(address).pathname);
}

/** Nothing when it is something else, or when its server does not let the app read it. */
export async function readPdf(address: string, stop: AbortSignal): Promise<Blob | undefined> {
  try {
    const response = await fetch(address, { credentials: 'omit', signal: stop });
    const isPdf = response.ok && response.headers.get('Content-Type')?.startsWith(TYPE);
    return isPdf ? new Blob([await response.arrayBuffer()], { type: TYPE }) : undefined;
  } catch {
    return undefined;
  }
}
