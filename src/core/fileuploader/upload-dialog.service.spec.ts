import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { CoreUploadDialog } from './upload-dialog.service';

test('an upload, which keeps what was chosen, does not wait for its dialog', () => {
  vi.spyOn(TestBed.inject(AlertController), 'create').mockReturnValue(new Promise(() => {}));
  const upload = vi.fn(() => new Promise(() => {}));
  void TestBed.inject(CoreUploadDialog).follow(upload);
  expect(upload).toHaveBeenCalledOnce();
});
