import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from './app/app.component';
import { appConfig } from './app/app.config';
import { deleteCookies } from './app/delete-cookies';

if (window === top) {
  // Packages on the content host can set cookies here, until the server refuses such long requests.
  deleteCookies();
  // A slow device takes taps between the parts of the start.
  setTimeout(() =>
    bootstrapApplication(AppComponent, appConfig).catch((error) => {
      console.error(error);
      // Without its configuration and texts the app has no other words.
      const hint = error.name === 'SecurityError' ? 'Let your browser keep data of this page' : 'Check your connection';
      document.body.textContent = `The app could not start. ${hint}, then load the page again.`;
    }),
  );
} else {
  // The page around it could lead the user's taps, or open addresses in the app without one.
  document.body.textContent = 'The app does not run inside other pages. Open it in a window of its own.';
}
