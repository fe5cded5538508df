import type { CorePluginFileHandler } from '@core/services/plugin-file-delegate.records';

/** For activities whose content is a set of files: the number in their addresses is the revision of the content. */
export function makeContentFileHandler(name: string, component: string): CorePluginFileHandler {
  return {
    name,
    component,
    getComponentRevisionRegExp: ([, , area]) =>
      area === 'content' ? new RegExp(`/${component}/content/([0-9]+)/`) : undefined,
    getComponentRevisionReplace: () => `/${component}/content/0/`,
  };
}
