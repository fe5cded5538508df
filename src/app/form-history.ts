/**
 * Browsers offer what was typed in a field in each other one of its name, whoever comes to that: an answer, a search. Only
 * where a field asks for what they know of their user, such as an address, that is wanted.
 */
export function avoidFormHistory(): void {
  addEventListener('focusin', ({ target }) => {
    if (target instanceof Element && target.matches('input:not([autocomplete])')) {
      target.setAttribute('autocomplete', 'off');
    }
  });
}
