const HAS = ':has(';

/** Finds rules that browsers drop without a word. ESLint reads no style sheets, so this hands it nothing but the finds. */
export const styles = {
  meta: { name: 'styles' },
  preprocess(text) {
    finds = findNestedHas(text);
    return [''];
  },
  postprocess: () =>
    finds.map((line) => ({
      ruleId: 'nested-has',
      severity: 2,
      message: 'A rule with `:has()` within `:has()` is not valid.',
      line,
      column: 1,
    })),
};

let finds = [];

function findNestedHas(text) {
  const parts = text.split(HAS);
  const lineOf = (index) =>
    parts
      .slice(0, index + 1)
      .join(HAS)
      .split('\n').length;
  return parts.flatMap((part, index) => (index && index < parts.length - 1 && staysOpen(part) ? lineOf(index) : []));
}

/** Whether the bracket before the text closes after it. */
function staysOpen(text) {
  let depth = 0;
  return [...text].every((character) => (depth += { '(': 1, ')': -1 }[character] ?? 0) >= 0);
}
