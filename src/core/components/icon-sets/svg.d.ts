/**
 * Types what an import of an SVG file gives as text.
 */
declare module '*.svg' {
  const markup: string;
  export default markup;
}
