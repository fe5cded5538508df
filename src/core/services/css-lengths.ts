/** In pixels. A part of the width is that of a phone. */
export const UNITS: Readonly<Record<string, number>> = {
  '': 1,
  '%': 4,
  ch: 8,
  cm: 38,
  em: 16,
  ex: 8,
  in: 96,
  mm: 4,
  pt: 4 / 3,
  px: 1,
  rem: 16,
  vh: 8,
  vw: 4,
};

/** In pixels, if it is a length. */
export function measure(size: string, percent = UNITS['%']): number {
  const [, number, unit] = /^(-?[\d.]+)([a-z%]*)$/i.exec(size) ?? [];
  return Number(number) * (unit === '%' ? percent : UNITS[unit?.toLowerCase()]);
}
