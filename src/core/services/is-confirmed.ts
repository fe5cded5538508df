import { CoreError } from './error';

/** Whether the user agrees to the question of `showConfirm`. A question that could not be asked fails. */
export async function isConfirmed(question: Promise<void>): Promise<boolean> {
  try {
    await question;
    return true;
  } catch (error) {
    if (CoreError.isCancelled(error)) {
      return false;
    }
    throw error;
  }
}
