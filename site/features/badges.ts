/*
 * Answers which badges a user has, and seeds a few. seed turns each plan into one picture and one
 * issued badge for every user who earned it, and core_badge_get_badges filters that flat list by
 * user, course and what the caller may see. A courseid of 0 stands for the whole school
 * throughout, in the stored badge as well as in the request.
 */
import type { Badge } from '@contract/badges';
import { roleIn } from '../course-access';
import { refuse } from '../failure';
import { users } from '../file-access';
import { SITE_CONTEXT } from '../files';
import { id } from '../functions/define';
import { CHLOE, LENA, SAMIR } from '../seed/course-plans';
import { drawBadge } from '../seed/pictures';
import type { KeepingFeature } from './feature';

/** A badge that a user has earned. */
interface IssuedBadge {
  userid: number;
  badge: Badge;
}

interface Plan extends Pick<Badge, 'name' | 'description'> {
  colour: string;
  /** Name of the course; missing for a badge of the whole school. */
  course?: string;
  /** Who has it, and since how many days. */
  earned: readonly (readonly [userid: number, days: number])[];
  /** It holds for so many days. */
  holds?: number;
}

const DAY = 24 * 60 * 60;

/**
 * Days look back from now. Lena's first aid badge was issued 400 days ago and holds 365, so it ran
 * out 35 days ago, while Chloe's has 335 days left.
 */
const PLANS: readonly Plan[] = [
  {
    name: 'Pond keeper',
    description: '<p>Took ten water samples, in the rain too, and labelled every one of them.</p>',
    colour: '#2c7a7b',
    course: 'Biology: Life in the pond',
    earned: [
      [LENA, 12],
      [SAMIR, 5],
    ],
  },
  {
    name: 'First aider',
    description: '<p>Knows what to do until help comes. Has to be refreshed every year.</p>',
    colour: '#b3261e',
    earned: [
      [LENA, 400],
      [CHLOE, 30],
    ],
    holds: 365,
  },
];

export const badgesFeature: KeepingFeature<{ issuedBadges: IssuedBadge[] }> = {
  functions: {
    core_badge_get_badges: {
      params: { courseid: id, userid: id },
      answer({ courseid, userid }, call) {
        const { site, account } = call;
        if (!site.account(userid)) {
          refuse('userdeleted', 'This user is gone.');
        }
        // What belongs to a course is for those who are in it.
        const maySee = (badge: Badge) =>
          userid === account.id || !badge.courseid || roleIn(call, badge.courseid) !== undefined;
        // Users see all their own badges and everyone's badges of the school; a course badge of
        // somebody else needs a role in that course. Without a courseid nothing is narrowed down
        // further.
        return {
          badges: site.records.issuedBadges
            .filter((issued) => issued.userid === userid)
            .map(({ badge }) => badge)
            .filter((badge) => maySee(badge) && (!courseid || badge.courseid === courseid)),
        };
      },
    },
  },

  files: { 'badges/badgeimage': users },

  seed({ files, records, now }) {
    return {
      issuedBadges: PLANS.flatMap(({ name, description, colour, course, earned, holds }, index) => {
        const drawing = drawBadge(colour);
        // Drawn once for each plan, so all who earned the badge share one address. The number
        // comes from the place in PLANS, and moving a plan changes it along with uniquehash.
        const badgeurl = files.addPicture(SITE_CONTEXT, 'badges', 'badgeimage', `badge${index + 1}.svg`, drawing);
        return earned.map(([userid, days]) => {
          // In seconds, like now. An expiry of 0 means that the plan has no holds, and the course
          // has to match a fullname exactly, or the badge falls back to courseid 0.
          const dateissued = now - days * DAY;
          const badge = {
            name,
            description,
            badgeurl,
            dateissued,
            uniquehash: `b${index + 1}u${userid}`,
            dateexpire: holds ? dateissued + holds * DAY : 0,
            issuername: 'Linden Hill School',
            issuercontact: 'office@lindenhill.example',
            courseid: records.courses.find(({ fullname }) => fullname === course)?.id ?? 0,
          };
          return { userid, badge };
        });
      }),
    };
  },
};
