import type { Activity, Done, PlainText, UnixSeconds } from './common';

export interface Choice extends Activity {
  allowmultiple: boolean;
  limitanswers: boolean;
  /** Whether the results name who chose what. */
  publish: boolean;
  allowupdate: boolean;
  showpreview: boolean;
  showresults: 'never' | 'answered' | 'closed' | 'always';
  timeopen: UnixSeconds;
  timeclose: UnixSeconds;
}

export interface ChoiceOption {
  id: number;
  text: string;
  countanswers: number;
  maxanswers: number;
  /** The user's own pick. */
  checked: boolean;
  disabled: boolean;
}

export interface ChoiceResult {
  text: string;
  numberofuser: number;
  percentageamount: number;
  userresponses: { userid: number; fullname: PlainText; profileimageurl: string }[];
}

export interface ChoiceFunctions {
  mod_choice_get_choices_by_courses: { args: { courseids: number[] }; answer: { choices: Choice[] } };
  /** Empty when it is not open and has no preview. */
  mod_choice_get_options: { args: { choiceid: number }; answer: { options: ChoiceOption[] } };
  /** Empty when they are not to be seen. */
  mod_choice_get_results: { args: { choiceid: number }; answer: { results: ChoiceResult[] } };
  /** Ids of options. `known` are those that the user saw picked; the answer says which are now. */
  mod_choice_submit_responses: {
    args: { choiceid: number; responses: number[]; known?: number[] };
    answer: { responses: number[] };
  };
  mod_choice_delete_responses: { args: { choiceid: number }; answer: Done };
  mod_choice_log_view: { args: { choiceid: number }; answer: Done };
}
