/*
 * Steps through three chapters with a navigation bar. One index, place, decides the heading, the
 * info text and both neighbours; the bar's action sets it anew.
 */
import { Component, computed, signal } from '@angular/core';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * The second chapter has an empty text, so the bar also appears without any info to show.
 */
const CHAPTERS = [
  { title: 'The egg', about: '<p>No larger than a pea.</p>' },
  { title: 'The tadpole', about: '' },
  { title: 'The frog', about: '<p>It comes back to the pond in which it was born.</p>' },
];

@Component({
  selector: 'page-navigation-bar-example',
  imports: [CoreNavigationBarComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Navigation bar</core-page-header>
    <ion-content class="ion-padding">
      <core-navigation-bar
        title="About this chapter"
        [previous]="chapters[place() - 1]"
        [info]="chapter().about"
        [next]="chapters[place() + 1]"
        (action)="place.set(chapters.indexOf($event))"
      />
      <h2 class="core-heading">{{ chapter().title }}</h2>
    </ion-content>
  `,
})
export class NavigationBarExample {
  protected readonly chapters = CHAPTERS;
  /**
   * At 0 the previous chapter is chapters[-1], which is undefined, as is chapters[3] after the
   * last. The template finds the new index with indexOf, which compares by identity, so the action
   * has to hand back one of these very objects.
   */
  protected readonly place = signal(0);
  protected readonly chapter = computed(() => CHAPTERS[this.place()]);
}
