/*
 * Follows the part `materials` of a site plug-in from the edit form to the test server. A blank
 * text is refused while the plug-in is uninstalled under an open form; a proper one is then saved
 * with the server out of reach, found again after a restart and synchronised. The helpers `open`,
 * `install` and `findTexts` serve these steps, whose order matters because each one starts from
 * the state that the last one left.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { sitePluginsFeature } from '@core/siteplugins/siteplugins.feature';
import { userFeature } from '@core/user/user.feature';
import { RAVI } from '@site/seed/makers-course';
import { startApp } from '@testing/start-app';
import { assignFeature } from '../assign.feature';
import { AddonModAssignSubmissionSync } from '../submission/submission-sync.service';

// The compiler and all that templates may use.
beforeAll(() => import('@core/components/compile-html/compiler'), 60_000);

test('what is written in a part of a plug-in is checked by it, waits on the device and arrives', async () => {
  const features = [courseFeature, filepoolFeature, userFeature, assignFeature, sitePluginsFeature];
  const { server, restart } = await startApp(features, { account: { username: 'ravi', password: 'ravi-learns' } });
  const module = server.state.records.modules.find(({ name }) => name === 'A box with a lid')!;
  const open = async () => {
    const fixture = TestBed.createComponent(CorePageStack);
    const { nav } = fixture.componentInstance;
    const place = { moduleId: module.id, courseId: module.courseid };
    await nav.setRoot('AddonModAssignIndexPage', { module, ...place });
    await nav.push('AddonModAssignEditPage', place);
    const page = fixture.nativeElement as HTMLElement;
    const find = () => page.querySelector<HTMLTextAreaElement>('[name="materials_editor_text"]');
    await vi.waitFor(() => expect(find()).toBeTruthy());
    // The label shows its bare translation key here, so the key identifies the button.
    const save = [...page.querySelectorAll('ion-button')].find(
      ({ textContent }) => textContent.trim() === 'core.save',
    )!;
    const write = (text: string) => {
      find()!.value = text;
      // Setting `value` from code fires no event, so the form would not notice the text without
      // this one. It bubbles to reach listeners further up, too.
      find()!.dispatchEvent(new Event('input', { bubbles: true }));
      save.click();
    };
    return { nav, written: find()!.value, write };
  };

  const install = async (installed: boolean) => {
    const plugin = server.state.records.plugins.find(({ component }) => component === 'assignsubmission_materials')!;
    plugin.installed = installed;
    // The log is emptied before the event, so the one call expected below must come after this
    // change and not from an earlier one.
    server.control('calls', { clear: true });
    TestBed.inject(CoreEventsProvider).trigger(CoreEventsProvider.SITE_UPDATED);
    await vi.waitFor(() => expect(server.control('calls', { function: 'core_plugin_get_plugins' })).toHaveLength(1));
    // A logged call only shows that the question arrived. The pause gives the app time to work in
    // the answer.
    await new Promise((resolve) => setTimeout(resolve, 100));
  };

  const first = await open();
  expect(first.written).toBe('Pine board, 9 mm\nTwo brass hinges\n8 screws, 3 × 12 mm');
  // A form that is open keeps the parts that the site takes back.
  await install(false);
  const shown = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  // The refusal still comes from the plug-in's own check, although the site has just taken the
  // plug-in back.
  first.write(' ');
  const refusal = { error: 'plugin.materials.missing' };
  await vi.waitFor(() => expect(shown).toHaveBeenCalledWith(refusal, expect.anything(), true));

  await install(true);
  // Cut off before saving, so the text has to wait on the device. The form closes all the same: of
  // the index page and the edit page, one is left.
  server.reached = false;
  first.write('Oak & glue\nOne hinge');
  await vi.waitFor(() => expect(first.nav.pages()).toHaveLength(1));
  // After a restart the text that `open` finds must come from what was stored, not from the form
  // that held it.
  const site = await restart();
  const later = await open();
  expect(later.written).toBe('Oak & glue\nOne hinge');
  await later.nav.pop();

  server.reached = true;
  const findTexts = () =>
    server.state.records.assignmentSubmissions.find((own) => own.instance === module.instance && own.userid === RAVI)!
      .texts;
  // What waits may leave once the form is gone.
  await vi.waitFor(async () => {
    await TestBed.inject(AddonModAssignSubmissionSync).syncAll(site.getId());
    // The plain text arrives as HTML: the ampersand is escaped and the line feed has become a line
    // break within one paragraph.
    expect(findTexts()['materials']).toBe('<p>Oak &amp; glue<br>One hinge</p>');
  });
  // Saving one part must leave the text of the others in place.
  expect(findTexts()['onlinetext']).toContain('For my screws');
});
