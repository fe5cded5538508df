import type { ReviewSettings, StoredAttempt, StoredQuiz } from './records';
import type { StoredSlot } from './types/question-type';

const SHOWN: ReviewSettings = {
  attempt: true,
  marks: 2,
  correctness: true,
  feedback: true,
  rightanswer: true,
  overallfeedback: true,
};
const HIDDEN: ReviewSettings = {
  attempt: false,
  marks: 1,
  correctness: false,
  feedback: false,
  rightanswer: false,
  overallfeedback: false,
};

/** What may be seen of finished attempts. A teacher who looks at the quiz sees everything. */
export function reviewOf({ settings }: StoredQuiz, preview: boolean): ReviewSettings {
  return preview ? SHOWN : settings.review;
}

/** What may be seen of a question now. */
export function findReview(quiz: StoredQuiz, attempt: StoredAttempt, slot: StoredSlot): ReviewSettings {
  if (attempt.state === 'finished') {
    const review = reviewOf(quiz, attempt.preview);
    return review.attempt ? review : HIDDEN;
  }
  return slot.isChecked ? SHOWN : HIDDEN;
}

export function isMarkedIn(attempt: StoredAttempt, slot: StoredSlot): boolean {
  return attempt.state === 'finished' || slot.isChecked;
}
