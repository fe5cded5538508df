import type { AddonModForumPost } from '../forum.records';

export type AddonModForumOrder = 'flat-oldest' | 'flat-newest' | 'nested';

export interface AddonModForumPostRow {
  /** Unique in the discussion. */
  readonly key: string;
  readonly post: AddonModForumPost;
  /** How far it stands in, from 0. */
  readonly depth: number;
}

/** The answers of a discussion in the order that the user has chosen, without its first post. */
export function arrangePosts(posts: readonly AddonModForumPost[], order: AddonModForumOrder): AddonModForumPostRow[] {
  const first = posts.find(isFirst);
  const answers = posts.filter((post) => post !== first).sort((one, other) => one.created - other.created);
  if (order === 'nested') {
    return nest(answers, first);
  }
  const rows = answers.map((post) => toRow(post, 0));
  return order === 'flat-newest' ? rows.reverse() : rows;
}

export function isFirst({ parent }: AddonModForumPost): boolean {
  return parent === 0;
}

/** Answers to a post that is gone stand under the first one. There may be thousands, each below the one before it. */
function nest(answers: readonly AddonModForumPost[], first?: AddonModForumPost): AddonModForumPostRow[] {
  const known = new Set(answers.map(({ id }) => id));
  const byParent = new Map<number | false | undefined, AddonModForumPost[]>();
  for (const post of answers.toReversed()) {
    const parent = known.has(post.parent) ? post.parent : first?.id;
    byParent.set(parent, byParent.get(parent) ?? []);
    byParent.get(parent)!.push(post);
  }
  const rows: AddonModForumPostRow[] = [];
  /** The next one is the last. */
  const waiting = (byParent.get(first?.id) ?? []).map((post) => toRow(post, 0));
  for (let row = waiting.pop(); row; row = waiting.pop()) {
    const { post, depth } = row;
    rows.push(row);
    const below = post.id ? byParent.get(post.id) : undefined;
    below?.forEach((answer) => waiting.push(toRow(answer, depth + 1)));
  }
  return rows;
}

function toRow(post: AddonModForumPost, depth: number): AddonModForumPostRow {
  return { key: post.id ? String(post.id) : `answer to ${post.parent}`, post, depth };
}
