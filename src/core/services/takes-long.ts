/** In milliseconds. */
const PATIENCE = 3000;

/** Whether the site lets somebody wait who could go on without its answer. Never fails. */
export function takesLong(answer: Promise<unknown>, patience = PATIENCE): Promise<boolean> {
  const isHere = answer.then(
    () => false,
    () => false,
  );
  return Promise.race([isHere, new Promise<true>((resolve) => setTimeout(resolve, patience, true))]);
}
