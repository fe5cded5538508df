/*
 * Checks the launch of an external tool from the provider down to the form that would be posted.
 * The app runs against a test server, with `Windows` replaced by a stub that collects forms, so no
 * window opens. One good address comes first and then three bad ones, and the counts at the end
 * cover all four.
 */
import { TestBed } from '@angular/core/testing';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { type PostedForm, Windows } from '@platform/windows';
import { startApp } from '@testing/start-app';
import { ltiFeature } from './lti.feature';
import { AddonModLtiProvider } from './lti.service';

const BIOLOGY = 2;

test('what the site sends for a tool is posted unchanged, to addresses of the web only', async () => {
  const posted: PostedForm[] = [];
  // Awaits the form as it is given a promise. If that rejects, the push is never reached and the
  // error goes back to `open`.
  const post = async (form: Promise<PostedForm>) => void posted.push(await form);
  const { server } = await startApp([ltiFeature], { providers: [{ provide: Windows, useValue: { post } }] });
  const dismiss = vi.fn();
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  vi.spyOn(domUtils, 'showModalLoading').mockReturnValue({ dismiss });
  const showError = vi.spyOn(domUtils, 'showErrorModalDefault').mockResolvedValue();
  const { id } = server.state.records.modules.find(({ modname }) => modname === 'lti')!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const open = (endpoint: string) => {
    // The quote, the angle brackets and the outer spaces would each reveal escaping or trimming on
    // the way.
    const parameters = [{ name: 'a"b', value: ' <1> ' }];
    server.control('answer', { function: 'mod_lti_get_launch_data', answer: { endpoint, parameters } });
    return TestBed.inject(AddonModLtiProvider).open(module, BIOLOGY);
  };
  await open('https://lab.example/start');
  expect(posted).toEqual([{ address: 'https://lab.example/start', fields: [{ name: 'a"b', value: ' <1> ' }] }]);
  expect(showError).not.toHaveBeenCalled();

  // Another scheme, a relative path and no address at all.
  for (const address of ['javascript:alert(1)', 'start.php', '']) {
    await open(address);
    expect(showError.mock.lastCall![0]).toMatchObject({ error: 'addon.mod_lti.errorinvalidlaunchurl' });
  }
  expect(posted).toHaveLength(1);
  // One success and three refusals: the loading sign has to go away each time.
  expect(dismiss).toHaveBeenCalledTimes(4);
});
