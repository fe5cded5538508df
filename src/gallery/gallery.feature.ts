import type { CoreFeature } from '@core/feature';

/**
 * Shows the building blocks of the app, each in its states on a page of its own, which opens at /gallery/NAME, too. It is
 * part of the development build only: the condition stands here, since a build has a file for every `import()` outside it.
 */
export const galleryFeature = {
  // A development build sets it only once the first component is made.
  pages:
    typeof ngDevMode === 'undefined' || ngDevMode
      ? {
          GalleryPage: () => import('./gallery.page').then((m) => m.GalleryPage),
          theme: () => import('./examples/theme').then((m) => m.ThemeExample),
          blocks: () => import('./examples/blocks').then((m) => m.BlocksExample),
          form: () => import('./examples/form').then((m) => m.FormExample),
          capture: () => import('./examples/capture').then((m) => m.CaptureExample),
          files: () => import('./examples/files').then((m) => m.FilesExample),
          frames: () => import('./examples/frames').then((m) => m.FramesExample),
          icons: () => import('./examples/icons').then((m) => m.IconsExample),
          text: () => import('./examples/text').then((m) => m.TextExample),
          charts: () => import('./examples/charts').then((m) => m.ChartsExample),
          comments: () => import('./examples/comments').then((m) => m.CommentsExample),
          fields: () => import('./examples/fields').then((m) => m.FieldsExample),
          forms: () => import('./examples/forms').then((m) => m.FormsExample),
          messages: () => import('./examples/messages').then((m) => m.MessagesExample),
          'navigation-bar': () => import('./examples/navigation-bar').then((m) => m.NavigationBarExample),
          tabs: () => import('./examples/tabs').then((m) => m.TabsExample),
          'bottom-tabs': () => import('./examples/bottom-tabs').then((m) => m.BottomTabsExample),
          'split-view': () => import('./examples/split-view').then((m) => m.SplitViewExample),
          'long-list': () => import('./examples/long-list').then((m) => m.LongListExample),
          submission: () => import('./examples/split-view').then((m) => m.SubmissionExample),
          editor: () => import('./examples/editor').then((m) => m.EditorExample),
          'chosen-components': () => import('./examples/chosen-components').then((m) => m.ChosenComponentsExample),
          'profile-fields': () => import('./examples/profile-fields').then((m) => m.ProfileFieldsExample),
          'site-templates': () => import('./examples/site-templates').then((m) => m.SiteTemplatesExample),
        }
      : ({} as never),
} satisfies CoreFeature;
