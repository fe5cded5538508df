/** Mirrors the stored row of the account that is open, for whoever cannot wait for a database. */
export const SESSION = 'sites/session';
