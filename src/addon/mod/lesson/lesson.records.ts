import type {
  LessonEnd,
  LessonPageResult,
  LessonPageType,
  LessonReport,
  LessonRetake,
  LessonStudent,
} from '@contract/lesson';
import type { UnixSeconds } from '@contract/common';
import type { FormControl } from '@angular/forms';

export type AddonModLessonProcessPageResult = LessonPageResult;

/** Values by field name, as a page is submitted. */
export type AddonModLessonPageValues = Readonly<Record<string, string>>;

/** What the user did in one retake and the site does not have. */
export interface AddonModLessonOfflineRetake {
  readonly lessonid: number;
  /** Its number. */
  readonly retake: number;
  readonly courseid: number;
  readonly name: string;
  readonly finished: boolean;
  readonly outoftime: boolean;
  readonly timemodified: UnixSeconds;
  /** What stands in the form of a page. */
  readonly typed?: AddonModLessonTypedAnswer;
}

export interface AddonModLessonTypedAnswer {
  readonly pageid: number;
  readonly data: AddonModLessonPageValues;
  /** As its user reads it. */
  readonly text: string;
  /** A button was pressed, which is easily done again. */
  readonly isPressed?: boolean;
  /** What it comes to, as far as the device knows the answers. */
  readonly step?: Pick<AddonModLessonPageAttempt, 'type' | 'correct' | 'score' | 'newpageid'>;
}

/** An answer to a page, or a button that was pressed. */
export interface AddonModLessonPageAttempt {
  readonly lessonid: number;
  readonly retake: number;
  readonly pageid: number;
  /** Empty when the device does not know the answers to the page. */
  readonly type: LessonPageType | '';
  readonly data: AddonModLessonPageValues;
  readonly userAnswer: { readonly text: string };
  readonly correct: boolean;
  readonly score: number;
  readonly newpageid: number;
  readonly timemodified: UnixSeconds;
  readonly callid: string;
  readonly sent: boolean;
}

export interface AddonModLessonStoredAttempt extends AddonModLessonPageAttempt {
  readonly id: number;
  /** What the site said to it. */
  readonly outcome?: LessonPageResult;
}

/** Sent in the background, so that its user has not seen the end. */
export interface AddonModLessonFinishedRetake {
  readonly lessonid: number;
  readonly retake: number;
  /** Where a review starts. */
  readonly pageid: number;
  readonly timefinished: UnixSeconds;
  /** Nothing from earlier versions. */
  readonly eolData?: AddonModLessonEolData;
}

export interface AddonModLessonActivityLink {
  /** Whether there is an address. */
  readonly formatted: boolean;
  /** HTML. */
  readonly label: string;
  readonly href: string;
}

export type AddonModLessonEolData = Omit<LessonEnd, 'activitylink'> & {
  readonly activitylink?: { readonly value?: AddonModLessonActivityLink };
};

export interface AddonModLessonPageButton {
  readonly id: string;
  readonly title: string;
  readonly content: string;
  readonly data: AddonModLessonPageValues;
}

export interface AddonModLessonOption {
  readonly id: string;
  /** HTML. */
  readonly text: string;
  readonly disabled: boolean;
  /** Of a radio button. */
  readonly value?: string;
  /** Of a checkbox. */
  readonly name?: string;
}

export interface AddonModLessonRow {
  readonly id: string;
  /** HTML. */
  readonly text: string;
  readonly name: string;
  readonly options: readonly { readonly value: string; readonly label: string }[];
}

/** A question, with what its template needs of it. */
export interface AddonModLessonQuestion {
  readonly template: 'shortanswer' | 'essay' | 'multichoice' | 'matching';
  readonly hiddenInputs: readonly { readonly name: string; readonly value: string }[];
  readonly submitLabel: string;
  readonly input?: { readonly id: string; readonly name: string; readonly maxlength?: number };
  readonly textarea?: boolean;
  readonly control?: FormControl<string | null>;
  /** Name of that control. */
  readonly essayName?: string;
  /** HTML of an essay that cannot be changed. */
  readonly useranswer?: string;
  readonly multi?: boolean;
  readonly controlName?: string;
  readonly options?: readonly AddonModLessonOption[];
  readonly rows?: readonly AddonModLessonRow[];
}

export interface AddonModLessonReportOverview extends LessonReport {
  readonly avetimeReadable?: string;
  readonly hightimeReadable?: string;
  readonly lowtimeReadable?: string;
}

export interface AddonModLessonReportStudent extends LessonStudent {
  readonly attempts: (LessonStudent['attempts'][number] & { readonly label: string })[];
}

/** The one button of a content page, and the HTML beside it. */
export interface AddonModLessonContentAnswer {
  readonly buttonText: string;
  readonly content: string;
}

export type AddonModLessonRetakeData = LessonRetake & {
  readonly userstats: LessonRetake['userstats'] & { readonly timetakenReadable: string };
};
