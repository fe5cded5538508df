import type {
  StoredWorkshop,
  StoredWorkshopAnswer,
  StoredWorkshopAssessment,
  StoredWorkshopCriterion,
} from './records';

export function isAssessed({ grade }: Pick<StoredWorkshopAssessment, 'grade'>): boolean {
  return grade !== undefined;
}

/** What the answers of an assessment come to, each by the weight of its criterion. Words alone take nothing away. */
export function gradeOfAnswers(
  { grade }: Pick<StoredWorkshop['settings'], 'grade'>,
  criteria: readonly StoredWorkshopCriterion[],
  answers: readonly Pick<StoredWorkshopAnswer, 'criterionid' | 'value'>[],
): number {
  return average(
    criteria.map((criterion) => {
      const { value } = answers.find(({ criterionid }) => criterionid === criterion.id)!;
      return { grade: value === undefined ? grade : (grade * value) / highestOf(criterion), weight: criterion.weight };
    }),
  );
}

/** The best that can be said of it. */
export function highestOf({ points, answers }: StoredWorkshopCriterion): number {
  return points ?? answers.length - 1;
}

/** What the assessments that a submission received come to, each by its weight. */
export function gradeOfWork(received: readonly StoredWorkshopAssessment[]): number | undefined {
  const counting = received.flatMap(({ grade, weight }) => (grade !== undefined && weight ? [{ grade, weight }] : []));
  return counting.length ? average(counting) : undefined;
}

/** Whoever comes close to what the others found has assessed well. */
export function gradeReviewers(
  { grade: highest, gradinggrade }: Pick<StoredWorkshop['settings'], 'grade' | 'gradinggrade'>,
  assessments: readonly StoredWorkshopAssessment[],
): void {
  for (const assessment of assessments) {
    const { grade, submissionid } = assessment;
    const others = assessments.filter((other) => other !== assessment && other.submissionid === submissionid);
    if (grade !== undefined) {
      const distance = Math.abs(grade - (gradeOfWork(others) ?? grade));
      assessment.gradinggrade = round(gradinggrade * (1 - distance / highest));
    }
  }
}

/** How well somebody has assessed, over all that there was to assess. */
export function gradeOfAssessing(given: readonly StoredWorkshopAssessment[]): number | undefined {
  const grades = given.map(({ gradinggrade, gradinggradeover }) => gradinggradeover ?? gradinggrade);
  const isKnown = grades.some((grade) => grade !== undefined);
  return isKnown ? round(sum(grades.map((grade) => grade ?? 0)) / grades.length) : undefined;
}

function average(grades: readonly { readonly grade: number; readonly weight: number }[]): number {
  return round(sum(grades.map(({ grade, weight }) => grade * weight)) / sum(grades.map(({ weight }) => weight)));
}

function sum(numbers: readonly number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}

function round(grade: number): number {
  return Math.round(grade * 100) / 100;
}
