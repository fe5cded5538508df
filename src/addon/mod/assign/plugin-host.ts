/*
 * Chooses how one part of a submission or feedback is drawn. On init it picks the delegate by
 * `kind`, waits for its handlers and asks for a component loader, then tells the template the
 * outcome through three signals. With a loader the dynamic component gets `allData`; without one
 * the plain name, text and files appear. The choice is made once, while `allData` goes on
 * following the inputs.
 */
import { Component, type OnInit, booleanAttribute, computed, inject, input, signal, viewChild } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreLoadingComponent } from '@core/components/loading';
import { AddonModAssignHelperProvider } from './assign-helper.service';
import type { AssignPluginRecord, AssignRecord } from './assign.records';
import { AddonModAssignFeedbackDelegate } from './feedback-delegate.service';
import { AddonModAssignPluginContentComponent } from './plugin-content';
import { AddonModAssignSubmissionDelegate } from './submission-delegate.service';

/** Shows a part with the component of its type, or its text and files. It loads once: new content takes a new host. */
@Component({
  selector: 'addon-mod-assign-plugin-host',
  imports: [AddonModAssignPluginContentComponent, CoreDynamicComponent, CoreLoadingComponent],
  template: `
    <core-dynamic-component [component]="pluginComponent()" [data]="allData()">
      <core-loading [hideUntil]="pluginLoaded()">
        <addon-mod-assign-plugin-content
          [plugin]="plugin()"
          [componentId]="assign().cmid"
          [warning]="notSupported() ? 'addon.mod_assign.' + kind() + 'notsupported' : ''"
        />
      </core-loading>
    </core-dynamic-component>
  `,
})
export class AddonModAssignPluginHostComponent implements OnInit {
  readonly kind = input.required<'submission' | 'feedback'>();
  readonly assign = input.required<AssignRecord>();
  readonly plugin = input.required<AssignPluginRecord>();
  readonly edit = input(false, { transform: booleanAttribute });
  /** What the component gets besides. */
  readonly data = input<object>({});

  private readonly feedbackDelegate = inject(AddonModAssignFeedbackDelegate);
  private readonly helper = inject(AddonModAssignHelperProvider);
  private readonly submissionDelegate = inject(AddonModAssignSubmissionDelegate);
  /**
   * A required query throws when it is read before the view exists, and so does `instance`, which
   * reads it.
   */
  private readonly dynamicComponent = viewChild.required(CoreDynamicComponent);

  /** The component of the part. */
  readonly instance = computed(() => this.dynamicComponent().instance());

  /**
   * The spread comes first, so `assign`, `plugin`, `configs` and `edit` win over entries of the
   * same name in `data`.
   */
  protected readonly allData = computed(() => ({
    ...this.data(),
    assign: this.assign(),
    plugin: this.plugin(),
    configs: this.helper.getPluginConfig(this.assign(), this.kind(), this.plugin().type),
    edit: this.edit(),
  }));
  protected readonly pluginComponent = signal<CoreComponentLoader | undefined>(undefined);
  protected readonly pluginLoaded = signal(false);
  protected readonly notSupported = signal(false);

  async ngOnInit(): Promise<void> {
    const delegate = this.kind() === 'submission' ? this.submissionDelegate : this.feedbackDelegate;
    // Both questions below look only at the handlers enabled at that moment. Asked too early, they
    // could report a known type as unsupported.
    await delegate.whenLoaded();
    this.pluginComponent.set(delegate.getPluginComponent(this.plugin(), this.edit()));
    // Not the same as having no component: a handler without `getComponent` gives no loader but
    // still counts as supported, so its text and files show without the warning.
    this.notSupported.set(!delegate.isPluginSupported(this.plugin().type));
    this.pluginLoaded.set(!this.pluginComponent());
  }
}
