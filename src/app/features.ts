import type { CoreFeature } from '@core/navigation/feature';
import { loginFeature } from '@core/login/login.feature';

/** Every feature of the app. */
export const FEATURES: readonly CoreFeature[] = [loginFeature];
