import { TestBed } from '@angular/core/testing';
import { AddonMessageOutputDelegate } from '@addon/messageoutput/messageoutput-delegate.service';
import { AddonModAssignFeedbackDelegate } from '@addon/mod/assign/feedback-delegate.service';
import { AddonModAssignSubmissionDelegate } from '@addon/mod/assign/submission-delegate.service';
import { AddonModQuizAccessRuleDelegate } from '@addon/mod/quiz/access/access-rule-delegate.service';
import { AddonWorkshopAssessmentStrategyDelegate } from '@addon/mod/workshop/assessment-strategy/strategy-delegate.service';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { CoreQuestionBehaviourDelegate } from '@core/question/behaviour-delegate.service';
import { CoreQuestionDelegate } from '@core/question/question-delegate.service';
import { CoreSettingsDelegate } from '@core/settings/settings-delegate.service';
import { CoreUserProfileFieldDelegate } from '@core/user/profile-field-delegate.service';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { SAMPLES } from '@site/features/plugins/samples';
import { startApp } from '@testing/start-app';
import { FEATURES } from './features';

const DELEGATES = {
  AddonMessageOutputDelegate,
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
  AddonModQuizAccessRuleDelegate,
  AddonWorkshopAssessmentStrategyDelegate,
  CoreCourseFormatDelegate,
  CoreCourseModuleDelegate,
  CoreCourseOptionsDelegate,
  CoreMainMenuDelegate,
  CoreQuestionBehaviourDelegate,
  CoreQuestionDelegate,
  CoreSettingsDelegate,
  CoreUserDelegate,
  CoreUserProfileFieldDelegate,
};

test('whoever asks a delegate finds the plug-ins of the site in it', async () => {
  await startApp(FEATURES, { account: { username: 'ravi', password: 'ravi-learns' } });
  const samples = SAMPLES.filter(({ installed }) => installed !== false);
  for (const [name, type] of Object.entries(DELEGATES)) {
    const delegate = TestBed.inject<CoreMainMenuDelegate>(type as never);
    await delegate.whenLoaded();
    const brought = samples.flatMap(({ component, handlers }) =>
      Object.keys(handlers)
        .filter((handler) => handlers[handler].delegate === name)
        .map((handler) => `siteplugin_${component}_${handler}`),
    );
    expect(brought, name).not.toEqual([]);
    // The menu does not wait for the site.
    await vi.waitFor(() => expect([...delegate['enabledHandlers']().keys()]).toEqual(expect.arrayContaining(brought)));
  }
});
