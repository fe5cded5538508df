/*
 * Connects search boxes, a site picker, a course picker and a message form to two signals. Most
 * events pass through say, which adds a line to a log that the output element shows. The chosen
 * course goes into its own signal instead, and from there to the label of the button.
 */
import { Component, inject, signal } from '@angular/core';
import { CoreSearchBoxComponent } from '@core/components/forms/search-box';
import { CoreSendMessageFormComponent } from '@core/components/forms/send-message-form';
import { CoreSitePickerComponent } from '@core/components/forms/site-picker';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CorePopovers } from '@core/navigation/popovers.service';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';

/**
 * The first entry is the choice at the start. The ids must differ, since the popover is told the
 * current course by its id alone.
 */
const COURSES = [
  { id: -1, fullname: 'All courses' },
  { id: 2, fullname: 'Biology: Life in the pond' },
  { id: 3, fullname: 'Mathematics: Right triangles, and how to measure a tower without climbing it' },
];

@Component({
  selector: 'page-fields-example',
  imports: [
    CorePageHeaderComponent,
    CoreSearchBoxComponent,
    CoreSendMessageFormComponent,
    CoreSitePickerComponent,
    IonButton,
    IonContent,
    IonFooter,
  ],
  template: `
    <core-page-header>Search, choose and send</core-page-header>
    <ion-content class="ion-padding">
      <core-search-box id="search" (onSubmit)="say('searched ' + $event)" (onClear)="say('cleared')" />
      <core-search-box placeholder="Without a clear button" showClear="false" lengthCheck="1" />
      <core-search-box placeholder="Disabled" disabled="true" />
      <core-site-picker (siteSelected)="say('chose a site')" />
      <ion-button (click)="pickCourse($event)">{{ course().fullname }}</ion-button>
      <output>{{ messages().join(', ') }}</output>
    </ion-content>
    <ion-footer>
      <core-send-message-form
        placeholder="New message"
        [message]="'To Marta: '"
        (onSubmit)="say('sent ' + $event)"
        (onResize)="say('resized')"
      />
    </ion-footer>
  `,
})
export class FieldsExample {
  private readonly popovers = inject(CorePopovers);

  protected readonly messages = signal<readonly string[]>([]);
  protected readonly course = signal(COURSES[0]);

  protected say(message: string): void {
    // Builds a new array, because a push would keep the reference and the signal would not notify
    // the template. Searching for 'pond' and then clearing gives 'searched pond, cleared'.
    this.messages.update((messages) => [...messages, message]);
  }

  protected readonly pickCourse = action(async (event: Event) => {
    // The menu is imported on a tap and not with the page. Later taps get the module that is
    // already loaded.
    const load = () =>
      import('@core/components/forms/course-picker-menu-popover').then((m) => m.CoreCoursePickerMenuPopoverComponent);
    // The id is read at the moment of the tap, so the menu learns of the latest choice and not of
    // the first one.
    const params = { courses: COURSES, courseId: this.course().id };
    // The type argument describes one entry of COURSES. It is a statement to the compiler and is
    // not checked at run time.
    const course = await this.popovers.open<(typeof COURSES)[number]>(load, params, event);
    // Without a course in the answer, the earlier choice and the button's label stay as they are.
    if (course) {
      this.course.set(course);
    }
  });
}
