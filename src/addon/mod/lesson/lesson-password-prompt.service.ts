import { Injectable, inject } from '@angular/core';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CoreError } from '@core/services/error';
import { AddonModLessonProvider } from './lesson.service';

/** Asks for the password of a lesson where no form for it is on the screen. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonPasswordPrompt {
  private readonly lessons = inject(AddonModLessonProvider);
  private readonly navigation = inject(CoreNavigation);

  /** Fails when the user closes it, or the site does not take the password. */
  async ask(lessonId: number, siteId: string): Promise<void> {
    const password: string | undefined = await this.navigation.openModal('AddonModLessonPasswordModalPage');
    if (password === undefined) {
      throw new CoreError('cancelled', '');
    }
    await this.lessons.checkLessonPassword(lessonId, password, siteId);
  }
}
