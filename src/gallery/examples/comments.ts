/*
 * Loads the sections of one course, flattens them into a list of modules and shows two comment
 * threads for the module called 'Our finds'. The threads differ in itemId alone. The last block
 * uses a fixed instanceId of 0 and is drawn whatever the loading brings.
 */
import { Component, OnInit, inject, signal } from '@angular/core';
import type { CourseModule } from '@contract/course';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreCourseProvider } from '@core/course/course.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

const BIOLOGY = 2;

@Component({
  selector: 'page-comments-example',
  imports: [CoreCommentsComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Comments</core-page-header>
    <ion-content class="ion-padding">
      @for (module of modules(); track module.id) {
        @if (module.name === 'Our finds') {
          <h2 class="core-heading">A newt under the footbridge</h2>
          <core-comments
            contextLevel="module"
            component="mod_data"
            area="database_entry"
            [instanceId]="module.id"
            [itemId]="1"
          />
          <h2 class="core-heading">Nobody has said anything</h2>
          <core-comments
            contextLevel="module"
            component="mod_data"
            area="database_entry"
            [instanceId]="module.id"
            [itemId]="2"
          />
        }
      } @empty {
        <p>Sign in first.</p>
      }
      <h2 class="core-heading">Not to be read</h2>
      <core-comments contextLevel="module" component="mod_data" [instanceId]="0" [itemId]="1" />
    </ion-content>
  `,
})
export class CommentsExample implements OnInit {
  /**
   * Empty until the loading ends, so 'Sign in first.' also shows during that time.
   */
  protected readonly modules = signal<readonly CourseModule[]>([]);
  private readonly courses = inject(CoreCourseProvider);

  async ngOnInit(): Promise<void> {
    const sections = await this.courses.getSections(BIOLOGY).catch(() => []);
    this.modules.set(this.courses.getSectionsModules(sections));
  }
}
