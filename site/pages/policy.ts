/*
 * Holds the rules of the school as markup, built once on loading, so that it can stand in other
 * templates without being escaped.
 */
import { html } from 'hono/html';

export const POLICY = html`
  <p>We are glad that you are here. A few things keep this site a good place to learn:</p>
  <ol>
    <li>Write to others as you would speak to them in class.</li>
    <li>Post only what is yours, or say whose it is.</li>
    <li>Keep your password to yourself. We never ask for it.</li>
    <li>Your teachers see what you hand in and when. Nobody outside the school does.</li>
  </ol>
  <p>If something worries you, talk to any teacher or to the school office.</p>
`;
