const TYPES = {
  avif: 'image/avif',
  bmp: 'image/bmp',
  css: 'text/css',
  gif: 'image/gif',
  htm: 'text/html',
  html: 'text/html',
  ico: 'image/x-icon',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  js: 'text/javascript',
  json: 'application/json',
  m4a: 'audio/mp4',
  m4v: 'video/mp4',
  mjs: 'text/javascript',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  ogg: 'audio/ogg',
  ogv: 'video/ogg',
  otf: 'font/otf',
  pdf: 'application/pdf',
  png: 'image/png',
  svg: 'image/svg+xml',
  ttf: 'font/ttf',
  txt: 'text/plain',
  vtt: 'text/vtt',
  wasm: 'application/wasm',
  wav: 'audio/wav',
  webm: 'video/webm',
  webp: 'image/webp',
  woff: 'font/woff',
  woff2: 'font/woff2',
  xhtml: 'application/xhtml+xml',
  xml: 'text/xml',
};

/** On every answer: a process of its own keeps a busy package from stopping the app. */
const HEADERS = { 'cache-control': 'no-store', 'origin-agent-cluster': '?1' };

/** A file that the app reads piece by piece, since not every browser lets a service worker do it. */
self.openFile = (port, size) => {
  const readPiece = (start) =>
    new Promise((resolve) => {
      port.onmessage = ({ data }) => resolve(data);
      port.postMessage(start);
    });
  /** The next piece is asked for when there is room for it. */
  const read = (start = 0, end = size) =>
    new ReadableStream({
      async pull(controller) {
        if (start >= end) {
          controller.close();
          return;
        }
        const piece = await readPiece(start);
        if (!piece?.byteLength) {
          throw new Error('The file was changed meanwhile');
        }
        controller.enqueue(new Uint8Array(piece, 0, Math.min(piece.byteLength, end - start)));
        start += piece.byteLength;
      },
    });
  return { size, read };
};

/** Answers with the file or, for players that seek, with the range of bytes asked for. */
self.fileResponse = (file, name, request) => {
  const headers = {
    ...HEADERS,
    'accept-ranges': 'bytes',
    'content-type': TYPES[name.split('.').pop().toLowerCase()] ?? 'application/octet-stream',
  };
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.get('range')) ?? [];
  if (!first && !last) {
    return new Response(file.read(), { headers: { ...headers, 'content-length': file.size } });
  }
  const start = first ? Number(first) : Math.max(0, file.size - Number(last));
  const end = first && last ? Math.min(Number(last) + 1, file.size) : file.size;
  if (start >= end) {
    return new Response(null, { status: 416, headers: { ...HEADERS, 'content-range': `bytes */${file.size}` } });
  }
  headers['content-length'] = end - start;
  headers['content-range'] = `bytes ${start}-${end - 1}/${file.size}`;
  return new Response(file.read(start, end), { status: 206, headers });
};

self.missingResponse = (page = null) =>
  new Response(page, { status: 404, headers: { ...HEADERS, 'content-type': 'text/html' } });

/** No charset: older packages name their own. */
self.pageResponse = (page) => new Response(page, { headers: { ...HEADERS, 'content-type': 'text/html' } });

/** Puts a script behind <head> without decoding the page. */
self.insertScript = async (file, script) => {
  const page = new Uint8Array(await new Response(file.read()).arrayBuffer());
  const beginning = new TextDecoder('latin1').decode(page.subarray(0, 65_536));
  const tag =
    /<head(\s[^>]*)?>/i.exec(beginning) ?? /<html(\s[^>]*)?>/i.exec(beginning) ?? /<!doctype[^>]*>/i.exec(beginning);
  const at = tag ? tag.index + tag[0].length : 0;
  return new ReadableStream({
    start(controller) {
      [page.subarray(0, at), new TextEncoder().encode(script), page.subarray(at)].forEach((part) =>
        controller.enqueue(part),
      );
      controller.close();
    },
  });
};
