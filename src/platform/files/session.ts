/** Mirrors the stored row of the account that is open, for whoever cannot wait for a database. */
export const SESSION = 'sites/session';
/** Holds the ids of the accounts that are logged out, in the same way. */
export const LOGGED_OUT = 'sites/logged-out';
