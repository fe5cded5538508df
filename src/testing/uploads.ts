/** Sends to the test's site in the place of the browser. Files hold text here. */
class SiteRequest extends EventTarget {
  readonly upload = new EventTarget();
  readonly headers: Record<string, string> = { 'content-type': 'multipart/form-data; boundary=EDGE' };
  status = 0;
  response = '';
  private address = '';

  open(_: string, address: string): void {
    this.address = address;
  }

  setRequestHeader(name: string, value: string): void {
    this.headers[name] = value;
  }

  abort(): void {}

  async send(form: FormData): Promise<void> {
    const parts = [...form].map(async ([name, value]) =>
      typeof value === 'string'
        ? `--EDGE\r\nContent-Disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`
        : `--EDGE\r\nContent-Disposition: form-data; name="${name}"; filename="${value.name}"\r\n` +
          `Content-Type: ${value.type}\r\n\r\n${await value.text()}\r\n`,
    );
    const body = `${(await Promise.all(parts)).join('')}--EDGE--\r\n`;
    this.upload.dispatchEvent(new ProgressEvent('progress', { loaded: body.length }));
    try {
      const answer = await fetch(this.address, { method: 'POST', headers: this.headers, body });
      Object.assign(this, { status: answer.status, response: await answer.text() });
      this.dispatchEvent(new Event('load'));
    } catch {
      this.dispatchEvent(new Event('error'));
    }
    this.dispatchEvent(new Event('loadend'));
  }
}

/** Files that the app uploads reach the test's site. */
export function letUploadsThrough(): void {
  vi.stubGlobal('XMLHttpRequest', SiteRequest);
  // The forms of the simulated page take its own blobs only.
  vi.spyOn(Response.prototype, 'blob').mockImplementation(async function (this: Response) {
    return new Blob([await this.text()], { type: this.headers.get('content-type')! });
  });
}
