/**
 * Writes a small PDF by hand: the page's drawing commands, five numbered objects, and the table of
 * where each object begins. Lines should be ASCII, because lengths and places are counted in
 * characters while PDF wants bytes.
 */
const TOP = 780;
const LINE = 24;

/** A document of one page in plain letters, whose first line is its title. */
export function drawPdf(...lines: readonly string[]): string {
  const text = lines.map((line, index) => {
    const [size, skip] = index ? [12, LINE] : [22, 0];
    return `/F ${size} Tf 0 -${skip + (index === 1 ? LINE : 0)} Td (${line.replace(/[()\\]/g, '\\$&')}) Tj`;
  });
  const content = `BT 60 ${TOP} Td ${text.join('\n')} ET`;
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ];
  let document = '%PDF-1.4\n';
  const places = objects.map((object, index) => {
    // Taken before the object is appended, so it points at the object's first character.
    const place = document.length;
    document += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${`${place}`.padStart(10, '0')} 00000 n \n`;
  });
  // Five objects and the free entry 0 that opens the table.
  const size = objects.length + 1;
  return `${document}xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${document.length}\n%%EOF\n`;
}
