/*
 * Turns the items of a feedback and the answers to them into what a form works with. getProgress
 * joins the current values with the stored rows and drafts to find the page to go on with.
 * getItemForm wraps an item in signals for its value, ticks and marks. getPageItemsResponses and
 * readResponses read those signals back, and the former also sets the marks on the very items it
 * was handed.
 */
import { Injectable, inject, signal } from '@angular/core';
import type { FeedbackAnswers, FeedbackItem } from '@contract/feedback';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CorePage } from '@core/navigation/page';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { isNumber } from '@core/services/typed-numbers';
import { isRefused, isReplaced } from '@core/sync/row-state';
import { describeAnswers, findPage, leaveOutCaptchas, readSettings, splitPages } from './form-pages';
import { AddonModFeedbackSyncProvider } from './feedback-sync.service';
import type {
  AddonModFeedbackItem,
  AddonModFeedbackPageResponses,
  AddonModFeedbackProgress,
  AddonModFeedbackStoredPage,
  AddonModFeedbackTemplate,
} from './feedback.records';
import { AddonModFeedbackProvider } from './feedback.service';

type Answer = FeedbackAnswers[number];

const INDEX = 'AddonModFeedbackIndexPage';

@Injectable({ providedIn: 'root' })
export class AddonModFeedbackHelperProvider {
  private readonly feedbacks = inject(AddonModFeedbackProvider);
  private readonly sync = inject(AddonModFeedbackSyncProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /** How far the user is in the form. */
  async getProgress(feedbackid: number, siteId?: string): Promise<AddonModFeedbackProgress> {
    const [{ items }, values, goPage, stored, drafts] = await Promise.all([
      this.feedbacks.getItems(feedbackid, siteId),
      this.feedbacks.getCurrentValues(feedbackid, siteId),
      this.feedbacks.getResumePage(feedbackid, siteId),
      this.sync.getStored(feedbackid, siteId),
      this.sync.getDrafts(feedbackid, siteId),
    ]);
    const own = stored.filter((row) => !isReplaced(row));
    // On the same item a later row wins over an earlier one, and in the next line either wins over
    // the current value.
    const given = Object.assign({}, ...own.map(({ responses }) => responses)) as FeedbackAnswers;
    const answers = { ...values, ...leaveOutCaptchas(items, given) };
    const last = stored.at(-1);
    const isHandedIn = stored.some((row) => row.completed && !isRefused(row));
    const next = last ? this.findNext(last, items, answers) : goPage;
    // What was typed further on belongs to a form that was handed in elsewhere, and waits there.
    const open = stored.find(isRefused) ?? drafts.findLast(({ page }) => page <= next);
    // An open row or draft decides the page, even page 0. With next at 2, no refused row and
    // drafts for pages 1, 2 and 4 in this order, page 2 opens. A form that was handed in counts as
    // completed while no row is refused, and as undecided once one is, so the two are never true
    // together.
    return {
      items,
      answers,
      page: open?.page ?? next,
      completed: isHandedIn && !stored.some(isRefused),
      isUndecided: isHandedIn && stored.some(isRefused),
      replaced: stored.filter(isReplaced).map(({ page }) => page),
    };
  }

  /** The item as a form shows it. In a preview it has no answer. */
  getItemForm(item: FeedbackItem, preview: boolean, answer?: Answer): AddonModFeedbackItem {
    const { kind, choices = [], ...limits } = readSettings(item);
    // Makes a list of strings of any answer: 3 becomes ['3'], [1, 3] becomes ['1', '3'], and null
    // or undefined an empty list.
    const given = preview ? [] : [answer ?? []].flat().map(String);
    return {
      ...item,
      ...limits,
      ...(item.typ === 'label' && {
        presentation: this.textUtils.replacePluginfileUrls(item.presentation, item.itemfiles),
      }),
      template: findTemplate(item, kind),
      value: signal(given[0] ?? ''),
      choices: choices.map((label, index) => {
        // Choices are counted from 1, so an answer of 2 ticks the second.
        const value = String(index + 1);
        return { value, label, checked: signal(given.includes(value)) };
      }),
      isEmpty: signal(false),
      hasError: signal(false),
    };
  }

  /** The answers to the items. Marks those that are missing or out of range. */
  getPageItemsResponses(items: readonly AddonModFeedbackItem[]): AddonModFeedbackPageResponses {
    const responses = this.readResponses(items);
    for (const { id, required, template, rangefrom, rangeto, isEmpty, hasError } of items) {
      const answer = responses[id];
      // An empty list reads as an empty string, so a required question with nothing ticked is
      // missing, too.
      const isMissing = answer === undefined || String(answer).trim() === '';
      // A limit that is not set holds nothing back. With 1 to 5, 7 is outside, and so is text,
      // since NaN fails both comparisons.
      const isInside = Number(answer) >= (rangefrom ?? -Infinity) && Number(answer) <= (rangeto ?? Infinity);
      // Both marks are set in each pass, so one from an earlier pass goes once the answer is
      // right.
      isEmpty.set(required && template !== 'label' && isMissing);
      hasError.set(template === 'numeric' && !isMissing && !isInside);
    }
    return responses;
  }

  readResponses(items: readonly AddonModFeedbackItem[]): AddonModFeedbackPageResponses {
    // Page breaks have no template, and like labels they take no answer.
    const answered = items.filter(({ template }) => template && template !== 'label');
    return Object.fromEntries(answered.map((item) => [item.id, readAnswer(item)]));
  }

  /** The answers as people read them, in HTML. */
  describeResponses(items: readonly AddonModFeedbackItem[]): string {
    return describeAnswers(items, this.readResponses(items));
  }

  /** What was answered on one page. */
  describeAnswered({ items, answers }: AddonModFeedbackProgress, page: number): string {
    return describeAnswers(splitPages(items)[page] ?? [], answers);
  }

  /** Opens a page that shows what was answered. The analysis belongs to that of the activity, which may be open below. */
  async openFeature(
    feature: 'Respondents' | 'NonRespondents' | 'analysis',
    navCtrl: CoreNavController,
    module: CoreCourseModuleRecord,
    courseId: number,
    group = 0,
  ): Promise<void> {
    const params = { module, courseId, group };
    if (feature !== 'analysis') {
      return navCtrl.push(`AddonModFeedback${feature}Page`, params);
    }
    // Object() lets a page without a module compare as unequal instead of throwing.
    const isIndex = (page: CorePage) => page.name === INDEX && Object(page.params['module']).id === module.id;
    const index = navCtrl.pages().find(isIndex);
    await (index ? navCtrl.show(index) : navCtrl.push(INDEX, { ...params, tab: feature }));
  }

  /** A form that is handed in begins anew. */
  private findNext(
    { page, goprevious, completed }: AddonModFeedbackStoredPage,
    items: readonly FeedbackItem[],
    answers: FeedbackAnswers,
  ): number {
    // If no page is found in that direction, the user stays on the stored one.
    return completed ? 0 : (findPage(items, answers, page, goprevious ? -1 : 1) ?? page);
  }
}

function findTemplate({ typ }: FeedbackItem, kind = 'r'): AddonModFeedbackTemplate | undefined {
  if (typ === 'pagebreak') {
    return undefined;
  }
  // Only a multichoice has variants: kind 'c' gives 'multichoice-c', and no kind gives
  // 'multichoice-r'.
  return typ === 'multichoice' ? (`${typ}-${kind}` as AddonModFeedbackTemplate) : typ;
}

/**
 * Empty input does not count here; getPageItemsResponses marks it if the item is required.
 */
export function hasNoNumber({ template, value }: AddonModFeedbackItem): boolean {
  return template === 'numeric' && value() !== '' && !isNumber(value());
}

/** "Nothing ticked" is an answer, too. */
function readAnswer({ template, value, choices }: AddonModFeedbackItem): Answer {
  if (template === 'multichoice-c') {
    return choices.filter(({ checked }) => checked()).map((choice) => Number(choice.value));
  }
  // An item that is not numeric and has no choices stays a string, even '12'. So does input that
  // isNumber refuses.
  return (template === 'numeric' || choices.length) && isNumber(value()) ? Number(value()) : value();
}
