import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { ModalController } from '@ionic/angular/modal-controller';

/** Ionic's controller, which hands its parameters to a component as inputs. */
export function createModalController(parent: EnvironmentInjector): ModalController {
  const config = { provide: ConfigToken, useValue: { useSetInputAPI: true } };
  return createEnvironmentInjector([AngularDelegate, ModalController, config], parent).get(ModalController);
}
