/*
 * Registers one handler for each entry of a table that maps a behaviour type to component loaders.
 * A loader imports its component when it is called, so registering loads none of them. A type with
 * an empty list is registered too and adds no component.
 */
import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreQuestionBehaviourDelegate } from '@core/question/behaviour-delegate.service';

/** What each behaviour adds to a question. Buttons, feedback and comments belong to all of them. */
const BEHAVIOURS: Readonly<Record<string, readonly CoreComponentLoader[]>> = {
  deferredfeedback: [],
  immediatefeedback: [],
  deferredcbm: [() => import('./deferredcbm').then((m) => m.AddonQbehaviourDeferredCbmComponent)],
  informationitem: [() => import('./informationitem').then((m) => m.AddonQbehaviourInformationItemComponent)],
};

export function registerQuestionBehaviours(): void {
  // inject() throws outside an injection context, so this function has to be called within one.
  const delegate = inject(CoreQuestionBehaviourDelegate);
  for (const [type, components] of Object.entries(BEHAVIOURS)) {
    delegate.registerHandler({
      name: `AddonQbehaviour_${type}`,
      type,
      isEnabled: () => true,
      getComponents: () => components,
    });
  }
}
