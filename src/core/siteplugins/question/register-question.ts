import { inject } from '@angular/core';
import { CoreQuestionBehaviourDelegate } from '@core/question/behaviour-delegate.service';
import { CoreQuestionDelegate } from '@core/question/question-delegate.service';
import type { CoreSitePluginRegister } from '../siteplugins.records';

export const registerQuestionHandler: CoreSitePluginRegister = (entry, registrar) =>
  registrar.registerComponentInitHandler(entry, inject(CoreQuestionDelegate), (name) => ({
    name,
    type: entry.plugin.component,
    isEnabled: () => true,
    getComponent: () => () => import('./site-question').then((m) => m.CoreSitePluginsQuestionComponent),
    // Only the plug-in knows more.
    restore: (question) => question,
    getPreventSubmitMessage: () => undefined,
    describe: () => undefined,
    getProgress: ({ seqCheck }, answers) =>
      Object.entries(answers).some(([field, value]) => field !== seqCheck.name && value.trim()) ? 'complete' : 'todo',
  }));

export const registerQuestionBehaviourHandler: CoreSitePluginRegister = (entry, registrar) =>
  registrar.registerComponentInitHandler(entry, inject(CoreQuestionBehaviourDelegate), (name, { templates }) => ({
    name,
    type: entry.plugin.component.replace('qbehaviour_', ''),
    isEnabled: () => true,
    getComponents: () =>
      templates.length
        ? [() => import('./site-question').then((m) => m.CoreSitePluginsQuestionBehaviourComponent)]
        : [],
  }));
