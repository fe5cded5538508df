import type { CoreFeature } from '@core/navigation/feature';
import { loginFeature } from '@core/login/login.feature';
import { mainMenuFeature } from '@core/mainmenu/mainmenu.feature';
import { sitesFeature } from '@core/sites/sites.feature';
import { galleryFeature } from '../gallery/gallery.feature';

/** Every feature of the app. */
export const FEATURES: readonly CoreFeature[] = [
  sitesFeature,
  loginFeature,
  mainMenuFeature,
  ...(ngDevMode ? [galleryFeature] : []),
];
