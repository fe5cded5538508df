import type { CoreFeature } from '@core/feature';

export const recaptchaFeature = {
  pages: {
    CoreRecaptchaModal: () => import('./recaptcha-modal').then((m) => m.CoreRecaptchaModalComponent),
  },
} satisfies CoreFeature;
