/*
 * Shows a book chapter by chapter on top of a base class that deals with parts in general. Loading
 * joins the module's files with the book's record: the record gives the chapters and their order,
 * the files give their texts. The base class then asks for the text of a part by its id, and
 * reports when one was opened so that the view can be logged.
 */
import { Component, inject } from '@angular/core';
import type { Book } from '@contract/book';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadFailureComponent } from '@core/components/load-failure';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { CoreCoursePartsIndexBase } from '@core/course/content/parts-index-base';
import { CoreCourseTocButtonComponent } from '@core/course/content/toc-button';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { type AddonModBookContentsMap, AddonModBookProvider } from '../book.service';

/** A book, one chapter at a time. */
@Component({
  selector: 'addon-mod-book-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseTocButtonComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLoadFailureComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CoreTranslatePipe,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModBookIndexComponent extends CoreCoursePartsIndexBase<Book, string> {
  readonly component = AddonModBookProvider.COMPONENT;
  protected readonly activities = inject(AddonModBookProvider);

  /**
   * Filled by `fetchContent` and read by `readPart`. Until the first load it is empty, and each
   * chapter would be reported as not found.
   */
  private contents: AddonModBookContentsMap = new Map();

  protected async fetchContent(): Promise<void> {
    const [{ contents }, book] = await Promise.all([this.readFiles(), this.readRecord()]);
    // Has to come before `showParts`, because showing a chapter reads its text from this map.
    this.contents = this.activities.getContentsMap(contents);
    const chapters = 'chapters' in book ? book.chapters : [];
    // Ids become strings because the map is keyed by folder names: chapter 5 is found under '5'. A
    // record without chapters gives an empty list.
    await this.showParts(chapters.map(({ id, title, level }) => ({ id: String(id), title, level })));
    this.downloadBehind();
  }

  protected readPart(id: string): Promise<string> {
    return this.activities.getChapterContent(this.contents, id, this.module().id);
  }

  protected override logView(): Promise<void> {
    return this.activities.logView(this.module().instance, this.currentPart());
  }

  /** The site may count a book as read once each chapter was seen. */
  protected override partOpened(id: string): void {
    // Not awaited, so that the chapter does not wait for the log.
    void this.activities.logOpened(this.module(), this.courseId(), id);
  }
}
