/*
 * Plays a whole quiz attempt against a test server: answer, store, restart, open again, send and
 * mark. ANSWERS holds one action for each question type, and these actions work on the drawn
 * elements as a learner would. The same visit function runs twice, first with the answers and then
 * without, so that the second run gives only what was restored. A smaller test checks when an
 * essay counts as answered.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { quizFeature } from '@addon/mod/quiz/quiz.feature';
import { QuizAnswerForm } from '@addon/mod/quiz/player/answer-form';
import { AddonModQuizSyncProvider } from '@addon/mod/quiz/quiz-sync.service';
import { AddonModQuizProvider } from '@addon/mod/quiz/quiz.service';
import { qbehaviourFeature } from '@addon/qbehaviour/qbehaviour.feature';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { questionFeature } from '@core/question/question.feature';
import { CoreQuestionHelperProvider } from '@core/question/question-helper.service';
import type { QuizAnswers, QuizQuestionRecord } from '@core/question/question.records';
import { CoreQuestionComponent } from '@core/question/question/question';
import { mark } from '@site/features/quiz/marking';
import { questionsOf } from '@site/features/quiz/questions';
import { essay } from '@site/features/quiz/types/essay';
import { showPictures } from '@testing/pictures';
import { startApp } from '@testing/start-app';
import { qtypeFeature } from './qtype.feature';

const BIOLOGY = 2;

/** What a learner does who knows the answer, in the quiz that has a question of each type. */
const ANSWERS: Readonly<Record<QuizQuestionRecord['type'], (question: HTMLElement) => void>> = {
  multichoice: (question) => tick(question, 'The water spider'),
  shortanswer: (question) => fill(question, 'Duckweed'),
  calculated: (question) => fill(question, '3', 'weeks'),
  match: (question) => fill(question, 'algae', 'water fleas', 'sticklebacks'),
  // The line break, the quotes, the angle brackets and the ampersand have to come back unchanged
  // after storing.
  essay: (question) => fill(question, 'The fish:\nthey "breathe" <air> & there is none.'),
  // A description asks nothing, so it stays out of the answered questions further down.
  description: () => undefined,
  gapselect: (question) => fill(question, 'dragonfly', 'damselfly', 'under water'),
  // Mixes text fields, which fill sets, with a radio choice, which fill passes over and tick has
  // to make.
  multianswer(question) {
    fill(question, 'Pond skater', '6', 'algae');
    tick(question, 'the walker');
  },
  ddwtos: (question) => place(question, 'March', 'clumps', 'strings', 'water', 'air', 'water'),
  ddimageortext: (question) => place(question, 'petal', 'leaf', 'stem', 'root'),
  ddmarker(question) {
    point(question, 'Nucleus', 110, 208);
    point(question, 'Chloroplast', 118, 84);
    point(question, 'Chloroplast', 392, 118);
    point(question, 'Chloroplast', 250, 270);
  },
};

/** Sets the fields of the question in their order. */
function fill(question: HTMLElement, ...values: string[]): void {
  // Hidden inputs and radio buttons would shift the index, and a value would land in the wrong
  // field.
  const fields = question.querySelectorAll<HTMLInputElement>(
    'select, textarea, input:not([type="hidden"], [type="radio"])',
  );
  // Setting the property fires no event, which will do because the answers are read from the form
  // itself. A select takes only the value of one of its options and goes blank otherwise.
  values.forEach((value, index) => (fields[index].value = value));
}

function tick(question: HTMLElement, text: string): void {
  // Clicking a label also activates its control. Part of the label's text is enough, the first
  // match wins, and a text that no label has makes the test throw.
  [...question.querySelectorAll('label')].find((label) => label.textContent.includes(text))!.click();
}

/** Taps the items into the places of the question in their order. */
function place(question: HTMLElement, ...labels: string[]): void {
  // The places are looked up once, so their buttons must remain the same elements while items are
  // dropped.
  const places = question.querySelectorAll<HTMLElement>('addon-qtype-drop-zone button');
  labels.forEach((label, index) => {
    // The item comes first, because the click on the place puts down what has been chosen. choose
    // ticks by itself, and the tick after the click settles the drop before the next item.
    choose(question, label);
    places[index].click();
    TestBed.tick();
  });
}

/** Taps the marker onto the picture, which shows in its own size. */
function point(question: HTMLElement, label: string, clientX: number, clientY: number): void {
  choose(question, label);
  // click() carries no position, so the event is built by hand, with the detail of 1 that a single
  // pointer click has. It does not bubble, so an ordinary listener must sit on the surface itself.
  question
    .querySelector('.addon-qtype-picture-surface')!
    .dispatchEvent(new MouseEvent('click', { detail: 1, clientX, clientY }));
  TestBed.tick();
}

function choose(question: HTMLElement, label: string): void {
  // The buttons are looked up anew for each choice, as earlier drops may have changed them.
  // 'water' is placed twice, and both times the first button with that text is taken.
  const items = [...question.querySelectorAll<HTMLElement>('.drags button')];
  items.find(({ textContent }) => textContent.includes(label))!.click();
  TestBed.tick();
}

/**
 * Questions are tracked by identity, so the objects of the next page get new elements instead of
 * taking over those of the last page.
 */
@Component({
  selector: 'test-quiz-page',
  imports: [CoreQuestionComponent],
  template: `
    <form>
      @for (question of questions(); track question) {
        <core-question [question]="question" component="AddonModQuiz" [componentId]="1" [attemptId]="1" />
      }
    </form>
  `,
})
class QuizPage {
  readonly questions = signal<readonly QuizQuestionRecord[]>([]);
}

// In a plain essay '<br>' is text the learner typed, while in HTML it is markup without any words.
// Spaces alone are no answer either.
test.each([
  ['plain', '<br>', 'complete'],
  ['plain', ' ', 'none'],
  ['html', '<p><br></p>', 'none'],
] as const)('of an essay in the format "%s" the text "%s" is "%s"', (format, answer, state) => {
  expect(essay.mark({ type: 'essay', text: '', format }, { answer })).toEqual({ state });
});

test('a right answer to each type gets full marks, and comes back as it was', async () => {
  // The furthest coordinates tapped in ANSWERS are 392 across and 270 down, which lie within these
  // numbers.
  showPictures(480, 320);
  const features = [courseFeature, filepoolFeature, questionFeature, qtypeFeature, qbehaviourFeature, quizFeature];
  const { server, site, restart } = await startApp(features);
  const quizzes = () => TestBed.inject(AddonModQuizProvider);
  const module = server.state.records.modules.find(({ name }) => name === 'A summer’s day at the pond')!;
  const quiz = await quizzes().getQuiz(BIOLOGY, module.instance);
  const attempt = await quizzes().startAttempt(quiz.id, {});
  const stored = server.state.records.quizzes.find(({ id }) => id === quiz.id)!;

  /** Opens each page as the player does, and gives what its form holds in the end. */
  const visit = async (answer?: typeof ANSWERS): Promise<QuizAnswers> => {
    // One fixture serves all pages, so the form stays the same element and only its questions
    // change.
    const fixture = TestBed.createComponent(QuizPage);
    const form = (fixture.nativeElement as HTMLElement).querySelector('form')!;
    const all: QuizAnswers = {};
    for (const page of stored.pages.keys()) {
      const { questions } = await quizzes().getPage(quiz, attempt, page, {});
      fixture.componentInstance.questions.set(questions);
      const read = () => TestBed.inject(CoreQuestionHelperProvider).getAnswersFromForm(form);
      TestBed.tick();
      const answerForm = new QuizAnswerForm(form, questions, read);
      const allShow = () => {
        TestBed.tick();
        const texts = [...form.children].map((question) => [...question.querySelectorAll('core-format-text > div')]);
        // every is true for an empty list, so the length has to be checked as well: a question
        // whose component has not loaded has no texts yet.
        const isShown = (own: Element[]) => own.length > 0 && own.every((text) => text.hasChildNodes());
        expect(texts.map(isShown)).toEqual(questions.map(() => true));
      };
      // Each type comes with code of its own.
      await vi.waitFor(allShow);
      // This holds on the second visit too, when restored answers are in the form, so findAnswered
      // must not count those as newly given.
      expect(answerForm.findAnswered()).toEqual([]);
      questions.forEach(({ type }, index) => answer?.[type](form.children[index] as HTMLElement));
      const answered = answerForm.findAnswered();
      expect(answered).toEqual(answer ? questions.filter(({ type }) => type !== 'description') : []);
      const row = await quizzes().makeRow(quiz, attempt, {});
      const typed = { questions: answered, answers: read() };
      // What is kept here is what the second visit finds after the restart.
      await TestBed.inject(AddonModQuizSyncProvider).store.keepTyped({ ...row, typed }, site.getId());
      // Pages are merged by field name, so names must differ between pages or a later page would
      // replace an earlier answer.
      Object.assign(all, read());
    }
    return all;
  };

  const given = await visit(ANSWERS);
  // The restart lies between the visits, so the answers have to come from what was stored.
  await restart();
  expect(await visit()).toEqual(given);

  await quizzes().processAttempt(quiz, await quizzes().makeRow(quiz, attempt, {}), site.getId());
  // The marks are worked out from the server's own records, which shows what arrived and not just
  // what was typed.
  const { slots } = server.state.records.quizAttempts.find(({ id }) => id === attempt.id)!;
  // Slots count from 1 and the array from 0: the question in slot 1 has its answer at slots[0].
  const marked = questionsOf(stored).map(({ plan, slot }) => [plan.type, mark(plan, slots[slot - 1])]);
  const full = Object.keys(ANSWERS).map((type) => [type, { state: 'complete', part: 1 }]);
  // Later entries replace earlier ones with the same key, so the last two override the full marks:
  // an essay is complete without a mark, and a description has no state to reach.
  expect(Object.fromEntries(marked)).toEqual({
    ...Object.fromEntries(full),
    essay: { state: 'complete' },
    description: { state: 'none' },
  });
});
