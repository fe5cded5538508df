import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from './app/app.component';
import { appConfig } from './app/app.config';

bootstrapApplication(AppComponent, appConfig).catch((error) => {
  console.error(error);
  // Without its configuration and texts the app has no other words.
  document.body.textContent = 'The app could not start. Check your connection, then load the page again.';
});
