import { EnvironmentInjector, Type, createEnvironmentInjector } from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';

/** Ionic's controller of modals or popovers, which hands its parameters to a component as inputs. */
export function createOverlayController<Controller>(
  controller: Type<Controller>,
  parent: EnvironmentInjector,
): Controller {
  const config = { provide: ConfigToken, useValue: { useSetInputAPI: true } };
  return createEnvironmentInjector([AngularDelegate, controller, config], parent).get(controller);
}
