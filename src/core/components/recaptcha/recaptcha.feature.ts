import type { CoreFeature } from '@core/feature';

export const recaptchaFeature: CoreFeature = {
  pages: {
    CoreRecaptchaModal: () => import('./recaptcha-modal').then((m) => m.CoreRecaptchaModalComponent),
  },
};
