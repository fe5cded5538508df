import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CoreModal } from '@core/navigation/modal';
import { CorePageStack } from '@core/navigation/page-stack';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { questionFeature } from '@core/question/question.feature';
import { CoreQuestionBehaviourDelegate } from '@core/question/behaviour-delegate.service';
import { CoreQuestionHelperProvider } from '@core/question/question-helper.service';
import type { QuizQuestionRecord } from '@core/question/question.records';
import { CoreQuestionComponent } from '@core/question/question/question';
import { CoreQuestionProvider } from '@core/question/question.service';
import { sitePluginsFeature } from '@core/siteplugins/siteplugins.feature';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { startApp } from '@testing/start-app';
import { AddonModQuizAccessRuleDelegate } from './access/access-rule-delegate.service';
import { QuizAnswerForm } from './player/answer-form';
import { placeOf } from './quiz-answers.service';
import { quizFeature } from './quiz.feature';
import { AddonModQuizSyncProvider } from './quiz-sync.service';
import { AddonModQuizProvider } from './quiz.service';

const FEATURES = [courseFeature, filepoolFeature, questionFeature, quizFeature, sitePluginsFeature];
const RAVI = { username: 'ravi', password: 'ravi-learns' };

@Component({
  imports: [CoreQuestionComponent],
  template: `
    <form>
      @for (question of questions(); track question.slot) {
        <core-question [question]="question" component="AddonModQuiz" [componentId]="1" [attemptId]="1" />
      }
    </form>
  `,
})
class QuizPage {
  readonly questions = signal<readonly QuizQuestionRecord[]>([]);
}

// The compiler and all that templates may use.
beforeAll(() => import('@core/components/compile-html/compiler'), 60_000);

/** Templates are compiled when they first show. */
async function draw(element: HTMLElement, selector: string): Promise<HTMLInputElement> {
  return vi.waitFor(() => {
    TestBed.tick();
    return element.querySelector<HTMLInputElement>(selector) ?? expect.fail(`No ${selector} in ${element.innerHTML}`);
  });
}

async function openQuiz(server: Awaited<ReturnType<typeof startApp>>['server'], name: string) {
  const { instance, courseid } = server.state.records.modules.find((module) => module.name === name)!;
  return TestBed.inject(AddonModQuizProvider).getQuiz(courseid, instance);
}

test('a question of a type that the site brings is answered, kept without a network, and marked', async () => {
  const { server, site, restart } = await startApp(FEATURES, { account: RAVI });
  const quiz = await openQuiz(server, 'Nails and screws');
  await TestBed.inject(CoreQuestionBehaviourDelegate).whenLoaded();
  const attempt = await TestBed.inject(AddonModQuizProvider).startAttempt(quiz.id, {});

  const openPage = async () => {
    const { questions } = await TestBed.inject(AddonModQuizProvider).getPage(quiz, attempt, 0, {});
    const fixture = TestBed.createComponent(QuizPage);
    fixture.componentInstance.questions.set(questions);
    const form = (fixture.nativeElement as HTMLElement).querySelector('form')!;
    const read = () => TestBed.inject(CoreQuestionHelperProvider).getAnswersFromForm(form);
    const answers = new QuizAnswerForm(form, questions, read);
    const show = (marked: QuizQuestionRecord[]) => fixture.componentInstance.questions.set(marked);
    return { questions, form, read, answers, show, slider: await draw(form, '[type="range"]') };
  };

  const { questions, form, read, answers, slider } = await openPage();
  expect((await draw(form, 'summary')).textContent).toContain('I need a hint');
  expect(answers.findAnswered()).toEqual([]);
  slider.value = '65';
  slider.dispatchEvent(new Event('input'));
  TestBed.tick();
  expect(answers.findAnswered()).toEqual([questions[0]]);

  server.reached = false;
  const row = await TestBed.inject(AddonModQuizProvider).makeRow(quiz, attempt, {});
  const typed = { questions: answers.findAnswered(), answers: read() };
  await TestBed.inject(AddonModQuizSyncProvider).store.keepTyped({ ...row, typed }, site.getId());
  await restart();
  const reopened = await openPage();
  expect(reopened.slider.value).toBe('65');
  const kept = await TestBed.inject(CoreQuestionProvider).getKept(placeOf({ ...attempt, quizid: quiz.id }));
  expect(kept).toMatchObject([{ state: 'complete', words: expect.stringMatching(/65 mm$/) }]);

  server.reached = true;
  await TestBed.inject(AddonModQuizProvider).processAttempt(quiz, row, site.getId(), { finish: true });
  const finished = await TestBed.inject(AddonModQuizProvider).getAttemptReview(attempt.id);
  expect(finished.questions[0]).toMatchObject({ status: 'Partially correct', readableMark: 'Mark 0.50 out of 1.00' });
  reopened.show(finished.questions);
  await draw(reopened.form, '[type="range"]:disabled');
});

test('a rule that the site brings asks before an attempt, and the site checks what was said', async () => {
  const close = vi.fn();
  const providers = [{ provide: CoreModal, useValue: { close } }];
  const { server, site } = await startApp(FEATURES, { account: RAVI, providers });
  const quizzes = TestBed.inject(AddonModQuizProvider);
  const quiz = await openQuiz(server, 'Before you saw');
  const { preflightrules: rules, rulenames } = await quizzes.getAccess(quiz.id);
  const delegate = TestBed.inject(AddonModQuizAccessRuleDelegate);
  await delegate.whenLoaded();
  expect([rules, delegate.listRulesWithoutHandler(rulenames)]).toEqual([['quizaccess_goggles'], []]);
  await expect(quizzes.startAttempt(quiz.id, {})).rejects.toThrow('Put your goggles on before you start.');

  const modal = TestBed.createComponent(CorePageStack);
  modal.componentRef.setInput('root', 'AddonModQuizPreflightModal');
  modal.componentRef.setInput('rootParams', { title: 'Start', rules, quiz, siteId: site.getId() });
  const element: HTMLElement = modal.nativeElement;
  const send = () => element.querySelector('form')!.requestSubmit();
  const warn = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(undefined);
  const box = await draw(element, '[type="checkbox"]');
  send();
  expect(warn).toHaveBeenCalledWith('core.errorinvalidform', true);
  box.click();
  await vi.waitFor(() => {
    send();
    expect(close).toHaveBeenCalled();
  });
  const [given] = close.mock.lastCall!;
  expect(await quizzes.startAttempt(quiz.id, given)).toMatchObject({ state: 'inprogress' });
});
