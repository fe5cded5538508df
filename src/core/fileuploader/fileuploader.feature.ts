import { inject } from '@angular/core';
import type { CoreFeature } from '@core/navigation/feature';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { FileStorage } from '@platform/files/file-storage';

export const fileUploaderFeature: CoreFeature = {
  register: () => {
    const storage = inject(FileStorage);
    inject(CoreInitDelegate).registerHandler({
      name: 'CoreFileUploaderLeftovers',
      load: async () => (await import('./leftovers')).deleteLeftovers(storage),
    });
  },
};
