/*
 * Builds the assessment form of a workshop and reads it back when it is filled in. Each strategy
 * turns a criterion into a question that says where its answer stands in the form and which number
 * means the worst one. Stored values count up from 0, so showing an answer adds that number and
 * reading it subtracts it again. Form and answers are matched by the order of the criteria, which
 * both sides take from the same list.
 */
import type {
  WorkshopAssessmentData,
  WorkshopAssessmentForm,
  WorkshopFormField,
  WorkshopFormValue,
} from '@contract/workshop';
import { refuse } from '../../failure';
import { highestOf } from './grading';
import {
  type OpenWorkshop,
  type StoredWorkshopAnswer,
  type StoredWorkshopAssessment,
  type StoredWorkshopCriterion,
  type WorkshopRecords,
  nextId,
} from './records';

/**
 * What a form yields before it is known whether the answer is new or replaces a stored one.
 */
export type Answer = Omit<StoredWorkshopAnswer, 'id' | 'assessmentid'>;

/** How a form asks for a criterion. */
interface Question {
  readonly field?: Partial<WorkshopFormField>;
  /** The labels of a scale. */
  readonly scale?: string;
  /** Where the form has the answer; nowhere when words are asked for. */
  readonly name?: 'grade' | 'chosenlevelid';
  /** What stands there for the worst answer. Those above it follow. */
  readonly worst?: number;
}

/** More than a criterion has levels. */
const LEVELS = 100;

const STRATEGIES: Readonly<Record<string, (criterion: StoredWorkshopCriterion) => Question>> = {
  // With points the form has the value itself. A scale is announced by the negative id of the
  // criterion and starts at 1, so the second label is sent as 2 and stored as 1.
  accumulative: ({ id, weight, points, answers }) =>
    points === undefined
      ? { field: { grade: -id, weight }, scale: answers.join(','), name: 'grade', worst: 1 }
      : { field: { grade: points, weight }, name: 'grade' },
  comments: () => ({}),
  numerrors: ({ answers: [grade0, grade1] }) => ({ field: { grade0, grade1 }, name: 'grade' }),
  rubric({ id, answers }) {
    // Makes level ids unique across criteria: criterion 7 has 700, 701, 702. A criterion with more
    // than a hundred levels would run into the ids of the next.
    const worst = id * LEVELS;
    const fields = answers.map((definition, place) => ({ levelid: worst + place, definition }));
    return { field: { fields }, name: 'chosenlevelid', worst };
  },
  // Of a plug-in, whose form knows the answers.
  thumbs: () => ({ name: 'grade' }),
};

/** Of a strategy that nobody knows here there are none. */
export function criteriaOf({ instance, visitor }: OpenWorkshop): StoredWorkshopCriterion[] {
  return visitor.site.records.workshopCriteria.filter((criterion) => criterion.instance === instance);
}

export function describeForm(workshop: OpenWorkshop, { id }: StoredWorkshopAssessment): WorkshopAssessmentForm {
  const answers = workshop.visitor.site.records.workshopAnswers.filter(({ assessmentid }) => assessmentid === id);
  const criteria = criteriaOf(workshop);
  // A strategy missing from the table does no harm as long as its workshops have no criteria; with
  // one, this call would fail.
  const questions = criteria.map((criterion) => STRATEGIES[workshop.strategy](criterion));
  return {
    fields: criteria.map(({ id: dimensionid, description }, index) => ({
      number: index + 1,
      dimensionid,
      description,
      ...questions[index].field,
    })),
    current: criteria.map((criterion, index) =>
      describeAnswer(
        questions[index],
        answers.find(({ criterionid }) => criterionid === criterion.id),
      ),
    ),
    dimensionsinfo: questions.map(({ scale }) => ({ scale })),
  };
}

function describeAnswer({ name, worst = 0 }: Question, answer?: StoredWorkshopAnswer): WorkshopFormValue {
  // The gradeid is the id of the stored answer, and 0 says that there is none yet.
  const { id: gradeid = 0, value, comment: peercomment = '' } = answer ?? {};
  // The check for undefined keeps a stored 0 apart from no answer. Without it the worst answer
  // would look unanswered.
  const chosen = value === undefined ? undefined : value + worst;
  return name === 'chosenlevelid'
    ? { gradeid, chosenlevelid: chosen }
    : { gradeid, grade: String(chosen ?? ''), peercomment };
}

/** What a filled in form says of each criterion. */
export function readAnswers(workshop: OpenWorkshop, data: WorkshopAssessmentData): Answer[] {
  return criteriaOf(workshop).map((criterion, index) => {
    const { name, worst = 0 } = STRATEGIES[workshop.strategy](criterion);
    // A missing key reads as an empty text, and numbers become text, so both kinds of input are
    // checked alike.
    const read = (field: string) => String(data[`${field}__idx_${index}`] ?? '');
    const comment = read('peercomment');
    // Number('') would be 0, a valid answer, so an empty text is turned into NaN. The value stays
    // undefined where the strategy asks for words.
    const value = name && Number(read(name) || NaN) - worst;
    const isAnswered = value === undefined ? comment.trim() !== '' : isOffered(criterion, value);
    // The id must be that of the criterion in this place. Otherwise a form filled in for another
    // list of criteria would be stored under the wrong ones.
    if (!isAnswered || read('dimensionid') !== String(criterion.id)) {
      refuse('invalidvalue', 'Please say something about each criterion.');
    }
    return { criterionid: criterion.id, value, comment };
  });
}

function isOffered(criterion: StoredWorkshopCriterion, value: number): boolean {
  // Integer first: this turns away NaN and half points. A scale of three labels allows 0 to 2.
  return Number.isInteger(value) && value >= 0 && value <= highestOf(criterion);
}

/** An assessment has one answer to each criterion. */
export function storeAnswers(
  { workshopAnswers }: Pick<WorkshopRecords, 'workshopAnswers'>,
  assessmentid: number,
  answers: readonly Answer[],
): void {
  for (const answer of answers) {
    const { criterionid } = answer;
    // Assessment and criterion together identify an answer, so saving again overwrites it and its
    // id stays the same.
    const known = workshopAnswers.find((own) => own.assessmentid === assessmentid && own.criterionid === criterionid);
    if (known) {
      Object.assign(known, answer);
    } else {
      // The id is taken anew for each push, since the previous one has just lengthened the list.
      workshopAnswers.push({ id: nextId(workshopAnswers), assessmentid, ...answer });
    }
  }
}
