import { BAD_SAMPLES } from './bad';
import { estimate } from './estimate';
import { goggles } from './goggles';
import { hint } from './hint';
import { house } from './house';
import { lunch } from './lunch';
import { materials } from './materials';
import { noticeboard } from './noticeboard';
import type { PluginPlan } from './plan';
import { stickers } from './stickers';
import { thumbs } from './thumbs';
import { toolguide } from './toolguide';
import { toolpass } from './toolpass';
import { workbench } from './workbench';

/** Every plug-in of the school. One is deleted with its file and its lines here. */
export const SAMPLES: readonly PluginPlan[] = [
  lunch,
  toolpass,
  workbench,
  toolguide,
  house,
  estimate,
  hint,
  goggles,
  materials,
  stickers,
  thumbs,
  noticeboard,
  ...BAD_SAMPLES,
];
