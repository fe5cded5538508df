import type { InputSignal } from '@angular/core';

/** A page that a test registers itself. It may take anything. */
type TestPage = Readonly<Record<string, InputSignal<unknown>>>;

declare module '@core/navigation/pages' {
  interface CorePages {
    AssessmentPage: TestPage;
    Blank: TestPage;
    BlankPage: TestPage;
    BookPage: TestPage;
    Buttons: TestPage;
    CalendarPage: TestPage;
    Course: TestPage;
    CoursesPage: TestPage;
    FilesPage: TestPage;
    First: TestPage;
    Form: TestPage;
    HomePage: TestPage;
    InnerPage: TestPage;
    List: TestPage;
    Menu: TestPage;
    MessagesPage: TestPage;
    Next: TestPage;
    Question: TestPage;
    Reading: TestPage;
    Second: TestPage;
    Slow: TestPage;
    WishPage: TestPage;
  }
}
