import { RUNTIME_ELEMENTS } from '../runtime-elements';
import type { AddonModScormSaved, AddonModScormTrack } from '../runtime-model';
import type { AddonModScormSnapshot } from '../scorm.records';

/** Letters, as the site takes them. */
export const LONGEST_VALUE = 65_536;
/** Letters of an attempt, names and values. Thousands of interactions need less. */
export const MOST_SAVED = 2 ** 21;

export function measureSaved(snapshot: AddonModScormSnapshot): number {
  const tracks = Object.values(snapshot).flatMap((values) => Object.entries(values));
  return tracks.reduce((sum, [element, value]) => sum + element.length + value.length, 0);
}

/** What is valid of a message, which the scripts of a package can write as they like. */
export function readSaved(message: unknown): AddonModScormSaved {
  const { tracks, launch, isDraft } = Object(message) as Readonly<Record<string, unknown>>;
  const valid = Array.isArray(tracks) ? tracks.filter(isTrack) : [];
  const last = new Map(valid.map(({ element, value }) => [element, value]));
  return {
    tracks: [...last].map(([element, value]) => ({ element, value })),
    launch: launch === 'next' || launch === 'previous' ? launch : undefined,
    isDraft: isDraft === true,
  };
}

function isTrack(track: unknown): track is AddonModScormTrack {
  const { element, value } = Object(track) as Readonly<Record<string, unknown>>;
  if (typeof element !== 'string' || typeof value !== 'string' || value.length > LONGEST_VALUE) {
    return false;
  }
  const known = RUNTIME_ELEMENTS.get(element.replace(/_\d{1,6}\./g, '.n.'));
  return element === 'cmi.core.total_time' || (known !== undefined && known.mod !== 'r');
}
