const PLACES = ['cx', 'cy', 'height', 'r', 'rx', 'ry', 'width', 'x', 'x1', 'x2', 'y', 'y1', 'y2'];
/** Longer than any line around or through a simple shape, compared with the sum of its numbers. */
const AROUND = 7;

/**
 * Into how many dashes a browser cuts the outline of the shape. With a small one a single line gives a million, and the screen
 * stands still. Nothing tells how long the outlines of letters are, which nobody dashes.
 */
export function countDashes(shape: Element, dashes: string): number {
  const length = (dashes.match(/[\d.]+(?:e[+-]?\d+)?/gi) ?? []).reduce((sum, dash) => sum + Number(dash), 0);
  if (!length) {
    return 0;
  }
  const isKnown = !/%|[a-df-z]/i.test(dashes.replaceAll('px', '')) && !/^t(?:ext|span)/.test(shape.localName);
  return isKnown ? (Number(shape.getAttribute('pathLength')) || measure(shape)) / length : Infinity;
}

function measure(shape: Element): number {
  const points = shape.getAttribute('points');
  const line = shape.getAttribute('d') ?? (points && `M${points}z`);
  if (line) {
    const path = shape.ownerDocument.createElementNS('http://www.w3.org/2000/svg', 'path');
    path.setAttribute('d', line);
    return path.getTotalLength();
  }
  return PLACES.reduce((sum, place) => sum + Math.abs(Number.parseFloat(shape.getAttribute(place) ?? '0')), 0) * AROUND;
}
