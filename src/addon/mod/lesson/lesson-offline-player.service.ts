/*
 * Answers locally in the shapes that the site's own answers have, from the downloaded lesson data
 * and the attempts given so far. Nothing is stored or sent here: each method works from its
 * arguments, and the rules for scores and progress come from the path functions. A page is shown
 * first, then the step taken from it is told, and the end is told once the retake is over. The
 * texts come from the language service.
 */
import { Injectable, inject } from '@angular/core';
import type { LessonOfflineData, LessonPageResult, LessonPageView } from '@contract/lesson';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreError } from '@core/services/error';
import { type LessonStep, countProgress, countScore, findPage } from './lesson-path';
import type { AddonModLessonEolData, AddonModLessonPageAttempt } from './lesson.records';

type Attempts = readonly AddonModLessonPageAttempt[];

/** Says what the site would say, while it is not reached. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonOfflinePlayer {
  private readonly lang = inject(CoreLangProvider);

  showPage(data: LessonOfflineData, attempts: Attempts, pageId: number): LessonPageView {
    const found = findPage(data, pageId);
    if (!found) {
      throw new CoreError('local', this.lang.instant('addon.mod_lesson.pagemissing'), 'notfound');
    }
    const { page, pagecontent } = found;
    // The page being opened counts as seen although it has no attempt yet: with four pages, one in
    // seenpages and no attempts, opening a second gives 50. The score is told from the real
    // attempts alone.
    const progress = countProgress(data, [...attempts, { pageid: pageId }]);
    return { page, pagecontent, progress, ongoingscore: this.tellScore(data, attempts), messages: [] };
  }

  /** @param attempts with the one that led to the step */
  tellStep(data: LessonOfflineData, attempts: Attempts, pageId: number, step: LessonStep): LessonPageResult {
    // The page must exist in the data, as nothing catches a missing one here.
    const { page, nextpageid } = findPage(data, pageId)!;
    const { newpageid } = step;
    if (page.qtype === 'content') {
      return { newpageid };
    }
    // An unanswered question also leads back to its own page, but as it is ignored it gets the
    // single button, not the choice to skip ahead.
    const mayTryAgain = newpageid === pageId && !step.ignored;
    const goOn = [{ label: 'addon.mod_lesson.continue', pageId: newpageid }];
    const choose = [
      { label: 'addon.mod_lesson.reviewquestionback', pageId },
      { label: 'addon.mod_lesson.reviewquestioncontinue', pageId: nextpageid },
    ];
    // With maxattempts 3, a second wrong answer that stays on the page has left = 3 - 1 - 1 = 1,
    // so the rest is told with both buttons. The third has left 0 and moves on, so nothing is
    // told. Without a limit left is undefined.
    const left = mayTryAgain && step.left !== undefined;
    const rest = left ? `<p>${this.lang.instant('addon.mod_lesson.attemptsremaining', { $a: step.left })}</p>` : '';
    return {
      feedback: this.tellVerdict(page.qtype, step) + rest,
      ongoingscore: this.tellScore(data, attempts),
      reviewmode: false,
      buttons: mayTryAgain ? choose : goOn,
    };
  }

  tellEnd(data: LessonOfflineData, attempts: Attempts, outOfTime: boolean): AddonModLessonEolData {
    const { answered, essays, earned, total, grade } = countScore(data, attempts);
    const tell = (name: string, values?: object) => ({
      message: `<p>${this.lang.instant(`addon.mod_lesson.${name}`, { ...values })}</p>`,
    });
    // Both outcomes below start from these entries, even when no question was answered.
    const end = { offline: { value: true }, progresscompleted: { value: countProgress(data, attempts) } };
    if (!answered) {
      return outOfTime
        ? { ...end, eolstudentoutoftimenoanswers: tell('eolstudentoutoftimenoanswers') }
        : { ...end, welldone: tell('welldone') };
    }
    // The same name serves as the key of the result and as the name of its text.
    const score = essays ? 'displayscorewithessays' : 'displayscorewithoutessays';
    // A condition that is false spreads to no key at all. Two right answers with minquestions 5
    // give 2 of 5, so grade 40 and the hint to view 5; out of time, gradelesson is left out.
    return {
      ...end,
      ...(!outOfTime && { gradelesson: { value: grade } }),
      numberofpagesviewed: tell('numberofpagesviewed', { $a: answered }),
      ...(answered < data.minquestions && { youshouldview: tell('youshouldview', { $a: data.minquestions }) }),
      [score]: tell(score, { score: earned, grade: total, percentage: grade }),
    };
  }

  private tellVerdict(qtype: string, { ignored, answer, correct }: LessonStep): string {
    const name = {
      unanswered: 'noanswer',
      full: 'maximumnumberofattemptsreached',
      essay: 'defaultessayresponse',
      right: 'thatsthecorrectanswer',
      wrong: 'thatsthewronganswer',
    }[ignored ?? (qtype === 'essay' ? 'essay' : correct ? 'right' : 'wrong')];
    // The teacher's own response goes first. An empty one falls through to the general text, and
    // so does an ignored step, which carries no answer.
    return answer?.response || `<p>${this.lang.instant(`addon.mod_lesson.${name}`)}</p>`;
  }

  private tellScore(data: LessonOfflineData, attempts: Attempts): string | undefined {
    const { earned, total, answered } = countScore(data, attempts);
    if (!data.ongoing || !answered) {
      return undefined;
    }
    return data.customscoring
      ? this.lang.instant('addon.mod_lesson.ongoingcustom', { score: earned, currenthigh: total })
      : this.lang.instant('addon.mod_lesson.ongoingnormal', { correct: earned, viewed: answered });
  }
}
