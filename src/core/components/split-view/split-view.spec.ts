import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreSplitViewComponent } from './split-view';

@Component({ selector: 'test-blank', template: '' })
class BlankPage {}

@Component({
  selector: 'test-list',
  imports: [CoreSplitViewComponent],
  template: '<core-split-view><ul></ul></core-split-view>',
})
class ListPage {}

test('a list that is read anew when its user leaves fails nobody', async () => {
  TestBed.inject(CorePageRegistry).register({
    Blank: async () => BlankPage,
    CorePlaceholderPage: async () => BlankPage,
    List: async () => ListPage,
  });
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  await nav.setRoot('Blank');
  await nav.push('List');
  await fixture.whenStable();
  const { componentInstance } = fixture.debugElement.query(By.directive(CoreSplitViewComponent));
  let comes = () => {};
  const reading = new Promise<void>((resolve) => (comes = resolve));
  const shown = (componentInstance as CoreSplitViewComponent).showAdded(() => reading);
  await nav.pop();
  await fixture.whenStable();
  comes();
  await expect(shown).resolves.toBeUndefined();
});
