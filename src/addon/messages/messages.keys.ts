// Under these keys the answers of the site lie in the cache.

export const CONVERSATIONS = 'AddonMessages:conversations:';
export const PEOPLE = 'AddonMessages:people:';
export const PREFERENCES = 'AddonMessages:preferences';
