/** The characters that a site takes at most. What is longer is told while it is typed, and never cut. */
export const LONGEST_TITLE = 255;
export const LONGEST_MESSAGE = 4096;
