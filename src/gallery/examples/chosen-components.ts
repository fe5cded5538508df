/*
 * Renders one dynamic component for each way that loading can go: it succeeds, it stays pending,
 * or there is no loader. All three get the same data object, whose keys match the input and output
 * of the component to be shown. The name goes down through it, and the emitted choice comes back
 * into the chosen signal.
 */
import { Component, input, output, signal } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * Not exported; the page reaches it through the loader of its first example.
 */
@Component({
  selector: 'gallery-chosen',
  imports: [IonButton],
  template: `<ion-button (click)="chosen.emit(name())">Choose {{ name() }}</ion-button>`,
})
class Chosen {
  /**
   * Required, so reading it before a value is set throws. The data object must therefore contain a
   * name.
   */
  readonly name = input.required<string>();
  readonly chosen = output<string>();
}

@Component({
  selector: 'page-chosen-components-example',
  imports: [CoreDynamicComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Components chosen at run time</core-page-header>
    <ion-content class="ion-padding">
      @for (example of examples; track example.title) {
        <h2 class="core-heading">{{ example.title }}</h2>
        <core-dynamic-component [component]="example.load" [data]="data">
          <p>This shows in its place.</p>
        </core-dynamic-component>
      }
      <p>Chosen: {{ chosen() }}</p>
    </ion-content>
  `,
})
export class ChosenComponentsExample {
  protected readonly chosen = signal('');
  /**
   * The keys must equal the member names of the loaded component. A tap emits 'tea', the function
   * sets the signal, and the page reads 'Chosen: tea'.
   */
  protected readonly data = { name: 'tea', chosen: (name: string) => this.chosen.set(name) };
  /**
   * The second loader returns a promise that never settles, which holds that example in its
   * waiting state. The third leaves load out, so the component input is undefined.
   */
  protected readonly examples: { title: string; load?: CoreComponentLoader }[] = [
    { title: 'There', load: async () => Chosen },
    { title: 'On its way', load: () => new Promise(() => {}) },
    { title: 'None' },
  ];
}
