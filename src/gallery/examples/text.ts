/*
 * Passes texts of many kinds through the format-text directive: long ones that fold, a table,
 * mixed scripts, print layouts and markup that tries to do harm. Nearly all are constants that the
 * template binds under a heading of their own. The last one starts as a hint and is replaced on
 * init, if there is a current site whose course has a field guide.
 */
import { Component, OnInit, inject, signal } from '@angular/core';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

const BIOLOGY = 2;
/**
 * The sentence is repeated twelve times to exceed the height of 120 at which the text folds. The
 * link at the start leads to the paragraph at the very end, which lies in the folded part.
 */
const LONG = `<p><a href="#ice">How thick is it?</a> ${'The pond freezes from the edge to the middle, and thaws the other way round. '.repeat(12)}</p>
  <p id="ice">Whoever reads this far may <a href="https://example.org/">measure the ice</a>.</p>`;
const TABLE = '<table><tr><th>Place</th><td>Reeds</td></tr><tr><th>Ice</th><td>4 cm</td></tr></table>';
/**
 * Arabic and English paragraphs alternate, with cases that direction and letter joining can upset:
 * a phone number and code inside Arabic text, and a word with one letter in bold.
 */
const TWO_SCRIPTS = `<p lang="ar">تنام الضفادع في الطين.</p><p>Frogs sleep in the mud.</p>
  <p lang="ar">الهاتف: <a href="tel:+442079460103">+44 20 7946 0103</a></p>
  <div lang="ar">كت<strong>ب</strong>نا <code>sleep();</code></div><p>4 + 3</p>`;
/**
 * Thirty fractions in one formula make it far wider than a phone. It has to stand before SHEET,
 * which puts it into its own text.
 */
const LONG_SUM = `<math><mn>0</mn>${'<mo>+</mo><mfrac><mi>m</mi><mn>2</mn></mfrac>'.repeat(30)}</math>`;
/**
 * Lengths in centimetres suit paper, not a narrow screen. A negative indent pulls the first line
 * out by as much as the margin pushes the paragraph in, 5cm against 5cm, on the right for the
 * Arabic one. The first paragraph has no such margin, so its line begins 1cm outside the box.
 */
const SHEET = `<div style="width: 17cm"><p style="text-indent: -1cm">1. Name three animals that live under the ice, and say how they breathe.</p>
  <p style="margin-left: 5cm; text-indent: -5cm">Mud: the frog sleeps in it and takes in air through its skin.</p>
  <p dir="rtl" style="margin-right: 5cm; text-indent: -5cm">ينام الضفدع في الطين ويتنفس من خلال جلده.</p></div>
  <p style="margin-left: 1cm; text-indent: -1cm">2. Add up: ${LONG_SUM}</p>
  <table border="0" cellpadding="9"><tr align="right" valign="bottom"><td>Points<br>in all</td><td>20</td></tr></table>`;
/**
 * The script, the onerror handler and the link would each set the page title to "taken over", so a
 * look at the title tells whether one of them ran. The red box would cover the page if its fixed
 * position took effect.
 */
const TRAPS = `<p>Nothing here runs, asks for a password or leaves its place.</p>
  <script>document.title = 'taken over'</script>
  <img src="data:image/gif;base64,AAAA" alt="A broken picture" onerror="document.title = 'taken over'">
  <div style="position: fixed; inset: 0; background: red">In its place</div>
  <form action="https://example.org/"><label>Password <input type="password"></label><button>Log in</button></form>
  <a href="javascript:document.title='taken over'">A script as a link</a>`;
/**
 * The button opens the popover by its id without any script, so removing scripts alone would not
 * stop it from covering the page.
 */
const QUESTION = `<button type="button" popovertarget="cover">Next</button>
  <div id="cover" popover style="inset: 0; width: 100%; height: 100%"><label>Password <input type="password"></label></div>`;

@Component({
  selector: 'page-text-example',
  imports: [CoreFormatTextDirective, CorePageHeaderComponent, IonButton, IonContent],
  template: `
    <core-page-header>Texts of a site</core-page-header>
    <ion-content class="ion-padding">
      <h2 class="core-heading">Folds</h2>
      <core-format-text id="folds" maxHeight="120" [text]="long" />
      <h2 class="core-heading">Opens full screen</h2>
      <core-format-text id="full" maxHeight="120" fullOnClick="true" fullTitle="About ice" [text]="long" />
      <h2 class="core-heading">Hidden at first</h2>
      <ion-button fill="outline" (click)="isOpen.set(!isOpen())">Show or hide</ion-button>
      <div [hidden]="!isOpen()"><core-format-text id="hidden" maxHeight="120" text="<p>Short after all</p>" /></div>
      <h2 class="core-heading">On one line</h2>
      <core-format-text singleLine="true" [text]="long" />
      <h2 class="core-heading">A table</h2>
      <core-format-text id="table" [text]="table" />
      <h2 class="core-heading">In two scripts</h2>
      <core-format-text id="scripts" [text]="twoScripts" />
      <core-format-text id="number" text="0–20" />
      <h2 class="core-heading">Made for a sheet of paper</h2>
      <core-format-text id="sheet" [text]="sheet" />
      <h2 class="core-heading">Traps</h2>
      <core-format-text id="traps" [text]="traps" />
      <core-format-text id="question" [isQuestion]="true" [text]="question" />
      <h2 class="core-heading">From a course</h2>
      <core-format-text id="course" component="gallery" [componentId]="1" [text]="fieldGuide()" />
    </ion-content>
  `,
})
export class TextExample implements OnInit {
  protected readonly long = LONG;
  protected readonly table = TABLE;
  protected readonly twoScripts = TWO_SCRIPTS;
  protected readonly sheet = SHEET;
  protected readonly traps = TRAPS;
  protected readonly question = QUESTION;
  /**
   * The text inside is created at once but hidden, so it has no height to measure until this turns
   * true.
   */
  protected readonly isOpen = signal(false);
  /**
   * Stays if there is no current site, no matching module or no description.
   */
  protected readonly fieldGuide = signal('<p>Sign in first, and the field guide of the pond shows here.</p>');

  private readonly courses = inject(CoreCourseProvider);
  private readonly sites = inject(CoreSitesProvider);

  async ngOnInit(): Promise<void> {
    if (!this.sites.getCurrentSite()) {
      return;
    }
    const sections = await this.courses.getSections(BIOLOGY);
    // Takes the first module whose name starts with these exact letters, so "Field guide to the
    // pond" counts and "The field guide" does not.
    const guide = this.courses.getSectionsModules(sections).find(({ name }) => name.startsWith('Field guide'));
    if (guide?.description) {
      this.fieldGuide.set(guide.description);
    }
  }
}
