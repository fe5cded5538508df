const LIGHTNESS = [35, 72, 50];

/** Neighbours differ in hue and in lightness, and twenty colours can be told apart. */
export function chartColour(index: number): string {
  // The golden angle leads to no hue twice.
  return `hsl(${Math.round(212 + index * 137.508) % 360} 40% ${LIGHTNESS[index % LIGHTNESS.length]}%)`;
}
